/*
 * Speaks short samples of designed voices and keeps those of the featured ones as files named
 * after their ids. The preferences hold whether that is switched on and how the last run went; the
 * folder holds the sound. preparePreviews fills the folder and switches the feature on,
 * preparedPreview looks a file up, and dropPreviews undoes both.
 */
import { makeFolder } from '#node/files/make-folder.ts';
import { withoutMarks } from '#shared/utils/held-together.ts';
import { instructToVdStates } from '#shared/utils/voice-attributes.ts';
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { VoicePreviewStatus } from '#shared/wire/voices.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { SAMPLES } from '../studio/sample.ts';
import { PREVIEW_STEPS, speakInAdvance } from '../studio/studio.ts';
import { plainWords } from '../texts.ts';
import { FEATURED, sampleOf } from './archetypes.ts';
import type { Design } from './design.ts';

const folderIn = ({ settings }: Service) => join(settings.dataDir, 'previews');

type Previewed = Pick<Design, 'instruct' | 'seed' | 'language'>;

/** Lets a design be heard before anybody has saved it. */
export function speakPreview(
  service: Service,
  { instruct, seed, language }: Previewed,
  words: string | undefined,
  path: string,
  signal: AbortSignal,
) {
  // Given words win over the sample of the language, and English stands in for a language without
  // one. An empty string counts as given.
  const text = words ?? SAMPLES[language] ?? SAMPLES.English;
  const wish = {
    text,
    language,
    voice: designVoice(instructToVdStates(instruct), seed),
    craft: { steps: PREVIEW_STEPS },
  };
  return speakInAdvance(service, wish, path, signal);
}

/** The preview of a featured voice, if it was made in advance. */
export function preparedPreview(service: Service, id: string): string | undefined {
  const path = join(folderIn(service), `${id}.wav`);
  // A file that is still there is not offered while previews are switched off.
  return service.preferences.choices.voice_previews?.enabled && existsSync(path) ? path : undefined;
}

export function describePreviews(service: Service): VoicePreviewStatus {
  const { enabled = false, checked_at, last_error } = service.preferences.choices.voice_previews ?? {};
  // Times are in seconds. A check at 1000, asked about at 1090.4, gives 90, and a clock set back
  // gives 0 rather than a negative age.
  return {
    enabled,
    featured_cached: FEATURED.filter(({ id }) => preparedPreview(service, id)).length,
    featured_total: FEATURED.length,
    checked_seconds_ago: checked_at && Math.max(0, Math.round(Date.now() / 1000 - checked_at)),
    last_error,
  };
}

/** Makes the previews that are missing, so that a voice can be heard at once. Answers when they are there. */
export async function preparePreviews(service: Service, signal: AbortSignal) {
  const folder = folderIn(service);
  let last_error: string | undefined;
  try {
    await makeFolder(folder);
    await service.activity.during('previews', async () => {
      for (const archetype of FEATURED) {
        const path = join(folder, `${archetype.id}.wav`);
        if (!existsSync(path)) await speakPreview(service, archetype, sampleOf(archetype), path, signal);
      }
    });
  } catch (error) {
    // A cancelled run ends here and leaves the preferences as they were.
    signal.throwIfAborted();
    last_error = withoutMarks(plainWords(error));
  }
  // Reached after a failure as well, so previews are switched on and the files made before it can
  // be heard.
  await service.preferences.change({ voice_previews: { enabled: true, checked_at: Date.now() / 1000, last_error } });
}

/** Voices are heard without them, too, so they go as soon as nobody wants them. */
export async function dropPreviews(service: Service) {
  // Switched off first, so that no path is handed out while the files are going.
  await service.preferences.change({ voice_previews: { enabled: false } });
  await rm(folderIn(service), { recursive: true, force: true });
}
