import { History, Users } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { displayTitle } from '#page/lib/format/titles.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { PaletteCommand } from '#page/lib/palette-command.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { selectCloneProfile } from '#page/lib/voices/reference-clip.ts';
import { useGenerateClone } from '../generation/generation-provider.tsx';
import { recentTakes, takeLength } from '../takes/recent-takes.ts';
import { openTake } from '../takes/take-memory.ts';

/** The saved voices and the latest takes, a few letters away. */
export function useLibraryCommands(): readonly PaletteCommand[] {
  const { t, i18n } = useTranslation();
  const { navigate } = usePages();
  const { isGenerating } = useGenerateClone();
  const { data: voices = [] } = useProfiles();
  const { data: history = [] } = useHistory();
  return [
    {
      id: 'takes',
      label: t('clone.history_title'),
      keywords: ['history', 'takes'],
      group: t('nav.workspaces'),
      icon: History,
      run: () => {
        setWorkspace({ libraryOpen: true, libraryTab: 'takes' });
        return navigate('/clone');
      },
    },
    // Designed voices are chosen where they are designed.
    ...voices
      .filter(({ kind }) => kind === 'clone')
      .map((voice) => ({
        id: `voice-${voice.id}`,
        label: voice.name,
        group: t('nav.persona'),
        icon: Users,
        run: () => {
          if (isGenerating) return undefined;
          selectCloneProfile(voice);
          return navigate('/clone');
        },
      })),
    ...recentTakes(history).map((take) => ({
      id: `take-${take.id}`,
      label: displayTitle(take.text),
      group: t('clone.history_title'),
      icon: History,
      detail: [formatRelative(take.created_at, i18n.language), takeLength(take.duration_seconds)]
        .filter(Boolean)
        .join(' · '),
      run: () => {
        openTake(take);
        return navigate('/clone');
      },
    })),
  ];
}
