/*
 * Serves the demonstration films and short spoken samples, making them when they are needed.
 * Spoken samples are kept in the folder of the voices and found again by file name, so only the
 * first request has to wait for the speech. The films come from demoFilm, and their public names
 * from describe, which both the manifest and the film route use.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DemoFilm as DescribedFilm, DemoManifest } from '#shared/wire/dubbing.ts';
import * as routes from '#shared/wire/routes/demo-audio.ts';
import { demoFilm } from '../dubbing/demo-film.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { DEMO_FILMS, type DemoFilm } from '../studio/demo-scene.ts';
import { dictationSamples, findDictationSample } from '../studio/dictation-samples.ts';
import { voiceOfProfile } from '../studio/sample.ts';
import { speakInAdvance } from '../studio/studio.ts';
import { DEMO_ID } from '../studio/voices.ts';
import { say } from '../texts.ts';

/**
 * Whoever changes this text must also see to the file already spoken, because demo looks only at
 * the name.
 */
const TEXT = 'This is the demo voice. Choose a voice of your own, and it will say whatever you write.';

interface Said {
  text: string;
  language: string;
}

/** Spoken when it is first asked for. */
async function demo(service: Service, name: string, said: Said, signal: AbortSignal) {
  const { voices } = service;
  const path = join(voices.folder, name);
  // A file that is there is served as it is, whatever text or voice is asked for now.
  if (!existsSync(path)) {
    const profile = voices.find(DEMO_ID);
    // The designed voice steps in when the demo profile cannot be found.
    const voice = profile ? voiceOfProfile(profile) : designVoice({ Gender: 'female' }, 1);
    await speakInAdvance(service, { ...said, voice }, path, signal);
  }
  return file(path, 'audio/wav');
}

/**
 * The name given to video here is what the film route compares with, so the two cannot drift
 * apart.
 */
const describe = ({ code, label, lines, dir }: DemoFilm): DescribedFilm => ({
  code,
  label,
  video: `demo-${code}.mp4`,
  script: lines.join('\n'),
  dir,
});

/** Its first two films are there once it is read, so that both can play at once. */
async function describeDub(service: Service, signal: AbortSignal): Promise<DemoManifest> {
  // The order of DEMO_FILMS matters: the first is the original, all others are its dubs.
  const [source, ...dubbed] = DEMO_FILMS;
  for (const film of DEMO_FILMS.slice(0, 2)) await demoFilm(service, film, signal);
  return { source: describe(source), dubbed: dubbed.map(describe) };
}

export const demoAudio = serve(routes, {
  dubbing: ({ service, signal }) => describeDub(service, signal),

  film: async ({ service, params, signal }) => {
    // The requested name is only compared with known ones and never becomes part of a path.
    const film = DEMO_FILMS.find((one) => describe(one).video === params.video);
    if (!film) throw notFound(say('Video not found'));
    return file(await demoFilm(service, film, signal), 'video/mp4');
  },

  clone: ({ service, signal }) => demo(service, 'demo-take.wav', { text: TEXT, language: 'English' }, signal),

  dictations: ({ service }) => dictationSamples(service),

  dictation: async ({ service, params, signal }) => {
    // The file name below is built from the id of the sample found, not from the request.
    const script = await findDictationSample(service, params.file);
    if (!script) throw notFound(say('Recording not found'));
    return demo(service, `demo-${script.id}.wav`, script, signal);
  },
});
