/*
 * Pairs each kind of project with its icon and translation key.
 */
import { AudioLines, BookOpen, Film, type LucideIcon } from 'lucide-react';
import type { PlainKey } from '#page/i18n/index.ts';
import type { ProjectKind } from './open-project.ts';

/**
 * A kind added to `ProjectKind` without an entry here fails to compile.
 */
export const projectKinds: Readonly<Record<ProjectKind, { icon: LucideIcon; label: PlainKey }>> = {
  dub: { icon: Film, label: 'projects.dub' },
  stories: { icon: AudioLines, label: 'projects.story' },
  audiobook: { icon: BookOpen, label: 'projects.audiobook' },
};
