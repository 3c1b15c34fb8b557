/*
 * Draws the Lucide icon that a name stands for, or Sparkles where the name is absent or unknown.
 * The shorthand entries make each import's name its lookup key, so renaming an import changes
 * which name finds it; Wand2 is the one key mapped to a differently named icon.
 */
import {
  Bird,
  BookOpen,
  Clapperboard,
  Coffee,
  Drama,
  Gem,
  Ghost,
  Globe,
  GraduationCap,
  Headphones,
  Library,
  Lightbulb,
  Megaphone,
  MessageSquare,
  MessagesSquare,
  Mic,
  Moon,
  Music,
  Radio,
  Shield,
  Skull,
  Smartphone,
  Smile,
  Sparkles,
  Trophy,
  Tv,
  Video,
  WandSparkles,
  Zap,
  type LucideIcon,
} from 'lucide-react';
import { createElement } from 'react';

/** By the names that the backend gives them. */
const ICONS = new Map<string | undefined, LucideIcon>(
  Object.entries({
    BookOpen,
    MessagesSquare,
    MessageSquare,
    Drama,
    Smartphone,
    Tv,
    Megaphone,
    GraduationCap,
    Library,
    Mic,
    Moon,
    Wand2: WandSparkles,
    Smile,
    Headphones,
    Coffee,
    Skull,
    Bird,
    Shield,
    Sparkles,
    Ghost,
    Radio,
    Zap,
    Video,
    Trophy,
    Clapperboard,
    Gem,
    Music,
    Lightbulb,
    Globe,
  }),
);

/** What a ready-made voice is good for, as a picture. */
export const ArchetypeIcon = ({
  name,
  size = 18,
  color,
}: {
  name?: string | undefined;
  size?: number;
  /**
   * An absent or empty color is left out, so that Lucide's own default applies.
   */
  color?: string;
}) => createElement(ICONS.get(name) ?? Sparkles, { 'aria-hidden': true, size, ...(color && { color }) });
