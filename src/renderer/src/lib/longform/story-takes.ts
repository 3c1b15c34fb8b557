import type { AskedOf } from '#shared/wire/route.ts';
import * as generateRoutes from '#shared/wire/routes/generate.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { apiFetch } from '../api/client.ts';
import { beginAppActivity } from '../backend/activities.ts';
import { effectiveProfile } from './cast.ts';
import type { LongformDraft, StoryTrack } from './draft.ts';
import { overridesToRequest } from './render-request.ts';
import { exportStems, exportStoryAudio, type Stem } from './story-export.ts';
import { resolveStoryVoice } from './story-voices.ts';

type Profiles = readonly Pick<VoiceProfile, 'id' | 'is_locked'>[];

const DEFAULT_STEPS = 32;

/** The request for one stretch of speech. */
function chunkForm(
  draft: LongformDraft,
  text: string,
  profileId: string | null,
  speed: number | null,
  profiles: Profiles,
  emotion?: string,
): AskedOf<typeof generateRoutes.speak>['form'] {
  const { overrides, language } = draft;
  const voice = resolveStoryVoice(draft, profileId, profiles) || undefined;
  const isLocked = profiles.some(({ id, is_locked }) => id === voice && is_locked);
  return {
    text,
    num_step: overrides.numStep ?? DEFAULT_STEPS,
    speed: speed || 1,
    profile_id: voice,
    // A render begins with it, too, but for voices that keep one of their own.
    seed: isLocked ? undefined : 0,
    ...overridesToRequest(overrides, language),
    emotion: emotion || undefined,
    // It would push takes out of a history with a limit.
    kept: false,
  };
}

/** How the lines of a story are spoken one by one, without a render of the whole. */
export const storyAudioHelpers = (draft: LongformDraft, signal: AbortSignal, profiles: Profiles) => ({
  resolve: (line: StoryTrack) => ({
    profileId: effectiveProfile(line, draft.cast) ?? draft.voice,
    speed: line.speed || (draft.globalSpeed === 1 ? null : draft.globalSpeed),
    voiceCast: draft.voiceCast,
  }),
  fetchChunk: async (text: string, profileId: string | null, speed: number | null, emotion?: string): Promise<Blob> => {
    signal.throwIfAborted();
    const form = chunkForm(draft, text, profileId, speed, profiles, emotion);
    return (await apiFetch(generateRoutes.speak, { form, signal })).blob();
  },
});

async function speaking<Result>(signal: AbortSignal, work: () => Promise<Result>): Promise<Result> {
  const release = beginAppActivity('synthesis');
  try {
    const result = await work();
    signal.throwIfAborted();
    return result;
  } finally {
    release();
  }
}

/** One line as it will sound in the story. */
export const previewStoryLine = (
  draft: LongformDraft,
  line: StoryTrack,
  signal: AbortSignal,
  profiles: Profiles,
): Promise<Blob> =>
  speaking(signal, async () => {
    const { resolve, fetchChunk } = storyAudioHelpers(draft, signal, profiles);
    return (await exportStoryAudio([line], resolve, fetchChunk)).blob;
  });

/** One recording for each character, in the order in which they first speak. */
export const renderStoryStems = (
  draft: LongformDraft,
  signal: AbortSignal,
  profiles: Profiles,
  progress: (done: number, total: number) => void,
): Promise<Stem[]> =>
  speaking(signal, () => {
    const { resolve, fetchChunk } = storyAudioHelpers(draft, signal, profiles);
    return exportStems(
      draft.lines.filter(({ text }) => /\S/.test(text)),
      resolve,
      fetchChunk,
      progress,
    );
  });
