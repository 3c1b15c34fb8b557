import type { LucideIcon } from 'lucide-react';

/** Something that the command palette offers. */
export interface PaletteCommand {
  id: string;
  label: string;
  /** Further words that find it. */
  keywords?: readonly string[];
  /** The heading that it stands under. */
  group: string;
  icon: LucideIcon;
  detail?: string;
  shortcut?: string;
  run: () => unknown;
}

/** A hook that gives the commands of the moment. */
export type UsePaletteCommands = () => readonly PaletteCommand[];
