/*
 * Builds the command palette's entries for making speech: one that starts it, present only while
 * it can be started, one that cancels it, present only while it runs, and after them whatever the
 * library adds. The two conditions are read independently, so neither entry may be taken as the
 * opposite of the other.
 */
import { Ban, Sparkles } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import type { PaletteCommand } from '#page/lib/palette-command.ts';
import { shortcuts, shownKeys } from '#page/lib/shortcuts.ts';
import { useGenerateClone } from '#page/speech/generation/generation-provider.tsx';
import { useLibraryCommands } from '#page/speech/library/use-library-commands.ts';

export function useCloneCommands(): readonly PaletteCommand[] {
  const { t } = useTranslation();
  const { canGenerate, isGenerating, generate, cancel } = useGenerateClone();
  const library = useLibraryCommands();
  const group = t('nav.clone');
  return [
    ...(canGenerate
      ? [
          {
            id: 'generate',
            label: t(shortcuts.synthesize.label),
            group,
            icon: Sparkles,
            shortcut: shownKeys(shortcuts.synthesize),
            run: generate,
          },
        ]
      : []),
    ...(isGenerating ? [{ id: 'cancel', label: t('clone.cancel_generation'), group, icon: Ban, run: cancel }] : []),
    ...library,
  ];
}
