import { existsSync } from 'node:fs';
import { convertMedia } from '../media/media.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import type { KnownVoice } from '../speech/hear-film.ts';
import { OUTPUT_RATE } from '../speech/rates.ts';
import { PREVIEW_STEPS, speakInAdvance } from '../speech/studio.ts';
import { writeVoice } from '../speech/voice.ts';
import { H264 } from './make-film.ts';
import { SharedWork } from './shared-work.ts';

/** A scene of a few seconds, in the language that it was written in and in others: what a dub is. */
export interface DemoFilm {
  code: string;
  /** As it calls itself. */
  label: string;
  language: string;
  dir?: 'rtl';
  lines: readonly [string, string, string];
}

export const DEMO_FILMS: readonly [DemoFilm, ...DemoFilm[]] = [
  {
    code: 'en',
    label: 'English',
    language: 'English',
    lines: [
      'Good evening. Is this seat free?',
      'Please, sit down. The film is about to begin.',
      'And in my own language, too!',
    ],
  },
  {
    code: 'es',
    label: 'Español',
    language: 'Spanish',
    lines: [
      'Buenas noches. ¿Está libre este asiento?',
      'Siéntese, por favor. La película va a empezar.',
      '¡Y además en mi idioma!',
    ],
  },
  {
    code: 'fr',
    label: 'Français',
    language: 'French',
    lines: [
      'Bonsoir. Cette place est libre ?',
      'Asseyez-vous, je vous en prie. Le film va commencer.',
      'Et dans ma langue, en plus !',
    ],
  },
  {
    code: 'de',
    label: 'Deutsch',
    language: 'German',
    lines: [
      'Guten Abend. Ist dieser Platz frei?',
      'Bitte, setzen Sie sich. Der Film fängt gleich an.',
      'Und sogar in meiner Sprache!',
    ],
  },
  {
    code: 'ar',
    label: 'العربية',
    language: 'Arabic',
    dir: 'rtl',
    lines: ['مساء الخير. هل هذا المقعد شاغر؟', 'تفضل بالجلوس. الفيلم على وشك أن يبدأ.', 'وبلغتي أيضًا!'],
  },
];

const GUEST = { voice: designVoice('female, young adult', 3), color: '0x7ba4ff' };
const NEIGHBOUR = { voice: designVoice('male, middle-aged, low pitch', 1), color: '0xf0b860' };

/** In every language a line has the time that it has in the first one. */
const TURNS = [
  { who: GUEST, at: 0.6, seconds: 2.6 },
  { who: NEIGHBOUR, at: 3.7, seconds: 3.3 },
  { who: GUEST, at: 7.5, seconds: 2.1 },
] as const;
const SECONDS = 10.2;

/** Two waves, as on a timeline, and a line that tells where the scene is. Below them players have their buttons. */
const SCENE = [
  ...[GUEST, NEIGHBOUR].map(
    ({ color }, i) => `[${i}:a]showwavespic=s=592x120:colors=${color}:scale=sqrt:draw=full,setpts=0[wave${i}]`,
  ),
  'color=0x10131a:s=640x360:r=25[ground]',
  'color=white:s=2x248:r=25[now]',
  '[ground][wave0]overlay=24:20[one]',
  '[one][wave1]overlay=24:140[both]',
  `[both][now]overlay=x='24+592*t/${SECONDS}':y=16,trim=duration=${SECONDS},format=yuv420p[picture]`,
].join(';');

const pathOf = ({ voices }: Service, name: string) => voices.pathOf(`demo-film-${name}`);
const linePath = (service: Service, { code }: DemoFilm, line: number) => pathOf(service, `${code}-${line + 1}.wav`);

const making = new SharedWork();

/** Makes the film when it is first asked for, and gives its path. */
export async function demoFilm(service: Service, film: DemoFilm, signal: AbortSignal): Promise<string> {
  const to = pathOf(service, `${film.code}.mp4`);
  if (!existsSync(to)) await making.run(to, signal, (shared) => makeDemoFilm(service, film, to, shared));
  return to;
}

async function makeDemoFilm(service: Service, film: DemoFilm, to: string, signal: AbortSignal) {
  for (const [line, { who, seconds }] of TURNS.entries())
    await speakInAdvance(
      service,
      { text: film.lines[line]!, language: film.language, voice: who.voice, seconds, craft: { steps: PREVIEW_STEPS } },
      linePath(service, film, line),
      signal,
    );
  await service.scratch.lend(async (folder) => {
    // Each of the two for the picture, and both for the ear.
    const groups = [[GUEST], [NEIGHBOUR], [GUEST, NEIGHBOUR]];
    const sounds = groups.map((_, i) => `${folder}/${i}.wav`);
    for (const [i, to] of sounds.entries()) {
      const clips = TURNS.flatMap(({ who, at, seconds }, line) =>
        groups[i]!.includes(who) ? [{ path: linePath(service, film, line), at, seconds, gain: 1 }] : [],
      );
      await service.workshop.run('layTrack', { clips, seconds: SECONDS, sampleRate: OUTPUT_RATE, to }, signal);
    }
    const output = ['-filter_complex', SCENE, '-map', '[picture]', '-map', '2:a', ...H264];
    const format = ['-c:a', 'aac', '-b:a', '160k', '-movflags', '+faststart', '-f', 'mp4'];
    await convertMedia(to, { inputs: sounds, output: [...output, ...format], signal });
  });
}

/** What is said in the films that are made: who opens one as a dub finds its words written down. */
export const demoTakes = (service: Service): KnownVoice[] =>
  DEMO_FILMS.filter(({ code }) => existsSync(pathOf(service, `${code}.mp4`))).flatMap((film) =>
    TURNS.map(({ who, seconds }, line) => ({
      path: linePath(service, film, line),
      text: film.lines[line]!,
      seconds,
      voice: writeVoice(who.voice),
      language: film.language,
    })),
  );
