import { existsSync } from 'node:fs';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { readableClip } from '../sound/readable-sound.ts';
import { differClearly } from '../hearing/speakers.ts';
import { clonedVoice, type Voice } from '../speech/voice.ts';
import { say } from '../texts.ts';
import { examine, type Recording } from './transcribe.ts';
import { type ClipWords, withPace } from './clip-pace.ts';

/** Less than a word. */
const SHORTEST_S = 0.4;

async function hearSpeaker(service: Service, recording: Recording) {
  const { voice, speaker, seconds, stretches } = await examine(service, recording);
  const spoken = stretches.reduce((sum, { start, end }) => sum + end - start, 0);
  if (seconds < SHORTEST_S || (spoken > 0 && spoken < SHORTEST_S))
    throw new Refusal(
      422,
      say('This recording is too short to learn a voice from. A few seconds of speech are enough'),
    );
  if (!speaker)
    throw new Refusal(
      422,
      say('Nobody speaks in this recording. Choose one in which a single person can be heard clearly'),
    );
  return { voice, speaker, stretches };
}

/** A take of this service gives its own voice back; any other recording a voice near its speaker's. */
export async function cloneVoice(service: Service, recording: Recording, transcript?: ClipWords): Promise<Voice> {
  const { voice, speaker, stretches } = await hearSpeaker(service, recording);
  if (voice) return voice;
  const clone = clonedVoice(speaker);
  return transcript ? withPace(service, clone, stretches, transcript) : clone;
}

/** Refuses a recording in which nobody speaks, or plainly somebody else than in a voice's clip. */
export async function confirmSpeaker(service: Service, recording: Recording, clip: string | null) {
  const { speaker } = await hearSpeaker(service, recording);
  // The clip of a voice that introduces itself is there once somebody has listened.
  if (!clip || !existsSync(clip)) return;
  const { signal } = recording;
  // Beside the clip it would outlive the voice.
  const path = await readableClip(clip, signal, { to: `${recording.path}.clip.wav` });
  const owner = (await examine(service, { path, signal })).speaker;
  if (owner && differClearly(speaker, owner))
    throw new Refusal(
      422,
      say('This sounds like another person than the clip of this voice. Its owner has to read the sentence'),
    );
}
