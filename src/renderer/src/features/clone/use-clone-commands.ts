import { Ban, Sparkles } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import type { PaletteCommand } from '#page/lib/palette-command.ts';
import { shownKey } from '#page/lib/shown-key.ts';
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
            label: t('clone.synthesize'),
            group,
            icon: Sparkles,
            shortcut: `${shownKey('Mod')} ${shownKey('Enter')}`,
            run: generate,
          },
        ]
      : []),
    ...(isGenerating ? [{ id: 'cancel', label: t('clone.cancel_generation'), group, icon: Ban, run: cancel }] : []),
    ...library,
  ];
}
