/*
 * Turns the library into commands for the palette: one that opens the recent takes, then one for
 * each saved voice of the kinds on offer, then the recent ones among the listed takes. The
 * prefixes voice- and take- keep their ids apart.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { History } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { displayTitle } from '#page/lib/format/titles.ts';
import type { PaletteCommand } from '#page/lib/palette-command.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useIsGenerating } from '../generation/generation-provider.tsx';
import { recentTakes, takeLength } from '../takes/recent-takes.ts';
import { kindOfTake, speechKinds } from '../speech-kinds.ts';
import { useSpeechKinds } from '../use-speech-kinds.ts';

/** The saved voices and the latest takes, a few letters away. */
export function useLibraryCommands(): readonly PaletteCommand[] {
  const { t, i18n } = useTranslation();
  const { kinds, isListed, chooseVoice, showTake, showRecentTakes } = useSpeechKinds();
  const isGenerating = useIsGenerating();
  // Voices and history default to empty lists, so the first command is there while both still
  // load.
  const { data: voices = [] } = useProfiles();
  const { data: history = [] } = useHistory();
  return [
    {
      id: 'takes',
      label: t('clone.history_title'),
      keywords: ['history', 'takes'],
      group: t('nav.workspaces'),
      icon: History,
      run: showRecentTakes,
    },
    ...voices
      .filter(({ kind }) => kinds.includes(kind))
      .map((voice) => ({
        id: `voice-${voice.id}`,
        label: voice.name,
        group: t('nav.persona'),
        icon: speechKinds[voice.kind].icon,
        // While a take is being generated the command stays listed but does nothing, so the voice
        // cannot be changed from here under a running take.
        run: () => !isGenerating && chooseVoice(voice),
      })),
    ...recentTakes(history.filter(isListed)).map((take) => ({
      id: `take-${take.id}`,
      label: displayTitle(take.text),
      group: t('clone.history_title'),
      icon: kindOfTake(take) === 'design' ? speechKinds.design.icon : History,
      detail: joinFacts([formatRelative(take.created_at, i18n.language), takeLength(take.duration_seconds)]),
      // Not held back while generating, unlike choosing a voice.
      run: () => showTake(take),
    })),
  ];
}
