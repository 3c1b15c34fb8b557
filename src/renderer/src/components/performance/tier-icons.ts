/*
 * Gives each tier, 'auto' included, its icon; the Record type makes a forgotten tier a compile
 * error.
 */
import { Gem, Scale, Trophy, WandSparkles, Zap, type LucideIcon } from 'lucide-react';
import type { TierChoice } from '#page/lib/performance/performance-profile.ts';

export const tierIcons: Readonly<Record<TierChoice['tier'], LucideIcon>> = {
  fast: Zap,
  balanced: Scale,
  quality: Gem,
  max: Trophy,
  auto: WandSparkles,
};
