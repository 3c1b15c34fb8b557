import type { ReactNode, RefObject } from 'react';
import { TierButtons } from './tier-buttons.tsx';
import { TierSlider } from './tier-slider.tsx';
import type { TierChoiceOptions } from './use-tier-choice.ts';

interface PerformanceProfileProps extends TierChoiceOptions {
  /** `compact` for the navigation's foot, `settings` for a page. */
  variant?: 'compact' | 'settings';
  /** Whether the compact form has a line about the hardware, which opens more about it. */
  showHardware?: boolean;
  /** Stands first in the panel about the hardware; that panel then opens from the tier's name. */
  extra?: ReactNode;
  /** What that panel opens beside, if not what opens it. */
  anchor?: RefObject<Element | null>;
}

/** The one control for the choice between speed and quality. */
export function PerformanceProfile({
  variant = 'compact',
  showHardware,
  extra,
  anchor,
  ...options
}: PerformanceProfileProps) {
  if (variant === 'settings') return <TierButtons {...options} />;
  return <TierSlider {...options} showHardware={showHardware} extra={extra} anchor={anchor} />;
}
