/*
 * Finds out what keeps a draft from being spoken and puts it into words. The facts about engine,
 * text, voices and lexicon go to `generateBlocker`, which names one blocker. For a voice blocker,
 * the hook then looks for the name or line concerned, so the reason can point to it.
 */
import { duplicateWords } from '#shared/utils/manuscript/lexicon.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { castVoice, namedCast } from '#page/lib/longform/cast.ts';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { lineWithLostVoice, storyVoicesReady } from '#page/lib/longform/story-voices.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { generateBlocker, type Blocker } from './generate-blocker.ts';

interface Considered {
  mode: ProjectMode;
  draft: LongformDraft;
  /** The voices that the text names. */
  names: readonly string[];
  profiles: readonly VoiceProfile[];
  rendering: ProjectMode | null;
  busy: boolean;
}

/** What stands in the way of making the whole text speak, or one chapter of it. */
export function useBlocker({ mode, draft, names, profiles, rendering, busy }: Considered) {
  const { t } = useTranslation();
  const tts = useTtsReadiness();
  const exists = (voice: string | null) => profiles.some(({ id }) => id === voice);
  // A name without a voice in the cast isn't lost. Lost is one whose voice is no longer among the
  // profiles.
  const lostName = names.find((name) => {
    const voice = castVoice(draft.voiceCast, name);
    return voice && !exists(voice);
  });
  const voicesReady =
    lostName === undefined && (mode === 'stories' ? storyVoicesReady(draft, profiles) : exists(draft.voice));
  const duplicateLexicon = duplicateWords(draft.lexicon);
  // An audiobook needs one visible character. A story needs a line whose first visible character
  // isn't `#`: "Hello" counts, "# Act one" doesn't.
  const usable =
    mode === 'audiobook' ? /\S/.test(draft.script) : draft.lines.some(({ text }) => /^\s*[^\s#]/.test(text));
  const blocker: Blocker | null = generateBlocker({
    mode,
    busyElsewhere: rendering !== null && rendering !== mode,
    importing: busy,
    tts,
    usable,
    voicesReady,
    duplicateLexicon,
  });
  const cast = namedCast(draft.cast, t('stories.speakerNone'));
  const lostLine =
    blocker === 'voice' && mode === 'stories' ? lineWithLostVoice({ lines: draft.lines, cast }, profiles) : undefined;
  // A lost name from the text goes before a lost line.
  const name = lostName ?? (lostLine && (lostLine.name || t('stories.speakerNone')));
  // Without a name the general sentence for the blocker is used, and without a blocker the reason
  // is null.
  const reason =
    blocker === 'voice' && name
      ? t(lostName === undefined && lostLine?.ownVoice ? 'audiobook.lost_line_voice' : 'audiobook.lost_voice', { name })
      : blocker && t(`audiobook.blocked.${blocker}`);
  // `canPreview` doesn't ask about the whole text or the other mode, so a preview may be possible
  // while `blocker` is set.
  return { blocker, reason, canSynthesize: tts === null, canPreview: tts === null && voicesReady && !duplicateLexicon };
}
