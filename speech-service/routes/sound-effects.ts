/*
 * Makes a sound effect from a description and files it among the takes. readWish checks the wish,
 * puts it into English and looks for known sounds; generate hands the English words to the
 * workshop and records the result. The limits above readWish serve both its checks and the status
 * answer, so the two cannot drift apart.
 */
import { randomInt } from 'node:crypto';
import { addressOf } from '#shared/wire/request.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import * as routes from '#shared/wire/routes/sound-effects.ts';
import type { SfxResult } from '#shared/wire/takes.ts';
import { readPrompt, soundNames } from '../effects/read-prompt.ts';
import { effectInEnglish, saySound } from '../effects/words.ts';
import { serve } from '../http/serve.ts';
import { Refusal } from '../refusal.ts';
import { say, sayList } from '../texts.ts';

const SECONDS = { usual: 10, least: 1, most: 30 };
const LONGEST_PROMPT = 500;

const refuse = (code: string, message: string) => new Refusal(422, { code, message });

interface Heard extends Required<Pick<SfxResult, 'sounds' | 'left_out'>> {
  english: string;
}

/** Gives the names of the sounds that a description asks for, and the parts of it that ask for none. */
async function readWish(prompt: string, seconds: number): Promise<Heard> {
  // The cheap checks come first, so a refused wish never gets as far as effectInEnglish.
  if (!prompt) throw refuse('sfx_prompt_required', say('Describe the sound first'));
  if (prompt.length > LONGEST_PROMPT)
    throw refuse(
      'sfx_prompt_too_long',
      say('The description is longer than {{most}} characters', { most: LONGEST_PROMPT }),
    );
  // Both ends are allowed: 1 and 30 pass, 0.5 and 31 are refused.
  if (seconds < SECONDS.least || seconds > SECONDS.most)
    throw refuse('sfx_bad_duration', say('A sound takes {{least}} to {{most}} seconds', SECONDS));
  const { english, asWritten } = await effectInEnglish(prompt);
  const { layers, unknown } = readPrompt(english);
  // Unknown parts alone are no reason to refuse, as they go back in left_out. Only a description
  // without one known sound ends here.
  if (layers.length === 0)
    throw refuse(
      'sfx_unknown_sound',
      say('Nothing in this description is known here. Try one of these: {{sounds}}.', {
        sounds: sayList(soundNames.map(saySound)),
      }),
    );
  return {
    english,
    sounds: [...new Set(layers.map(({ sound }) => saySound(sound.name)))],
    left_out: unknown.map(asWritten),
  };
}

/** They come with the service and need no model. */
export const soundEffects = serve(routes, {
  status: () => ({
    available: true,
    supported: true,
    installed: true,
    default_seconds: SECONDS.usual,
    min_seconds: SECONDS.least,
    max_seconds: SECONDS.most,
    max_prompt_chars: LONGEST_PROMPT,
    download_bytes: 0,
    license: '',
  }),

  generate: async ({ service, signal }, { prompt: typed, duration }) => {
    const { takes, workshop, activity } = service;
    const prompt = typed.trim();
    // Taking english out leaves just sounds and left_out for the spread in the answer.
    const { english, ...heard } = await readWish(prompt, duration);
    const started = performance.now();
    // randomInt excludes its upper end, so the seed lies between 0 and 2147483647.
    const [id, seed] = [takes.newId(), randomInt(2 ** 31)];
    const audio_path = `${id}.wav`;
    const wish = { prompt: english, seconds: duration, seed, to: takes.pathOf(audio_path) };
    await activity.during('effect', () => workshop.run('makeEffect', wish, signal));
    // Reached only once the workshop is done, so a failed run adds no take. The list keeps the
    // words as typed, without outer spaces, not the English ones.
    await takes.add({
      id,
      text: prompt,
      mode: 'effect',
      language: '',
      instruct: '',
      profile_id: null,
      seed,
      created_at: Date.now() / 1000,
      duration_seconds: duration,
      generation_time: (performance.now() - started) / 1000,
      audio_path,
      starred: false,
      design_recipe: null,
      voice: '',
    });
    service.announce('generation_history');
    return { id, audio_url: addressOf(audioRoutes.sound, { path: { file: audio_path } }), ...heard };
  },
});
