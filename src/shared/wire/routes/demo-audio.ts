/*
 * Describes the samples that come with the demos: a dubbed scene, a cloned voice and some
 * dictations. The two manifests are JSON and the other answers are bytes; guests may read them
 * all.
 */
import type { DictationSample } from '../dictation.ts';
import type { DemoManifest } from '../dubbing.ts';
import { type Bytes, gives, route } from '../route.ts';

export const dubbing = route('GET /demo_audio/demo/dubbing/manifest.json', {
  summary: 'A scene and its dubs, made here when they are first asked for',
  guests: true,
  gives: gives<DemoManifest>(),
});

/**
 * 'manifest.json' would fit {video} as well, so the fixed address above has to be matched first.
 */
export const film = route('GET /demo_audio/demo/dubbing/{video}', {
  summary: 'The scene in one language',
  guests: true,
  gives: gives<Bytes>(),
});

export const clone = route('GET /demo_audio/demo_clone_output.wav', {
  summary: 'What a take in the demo voice sounds like',
  guests: true,
  gives: gives<Bytes>(),
});

export const dictations = route('GET /demo_audio/dictation/manifest.json', {
  summary: 'The sample dictations, in the language of whoever asks where that is understood',
  guests: true,
  gives: gives<DictationSample[]>(),
});

/**
 * The same holds here: the manifest's address also fits {file}.
 */
export const dictation = route('GET /demo_audio/dictation/{file}', {
  summary: 'A sample dictation',
  guests: true,
  gives: gives<Bytes>(),
});
