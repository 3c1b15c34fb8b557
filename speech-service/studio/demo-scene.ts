/*
 * Holds the script of a short demo film: the same three lines in several languages, who says each,
 * and when. `lines` and `TURNS` belong together by position, so the first and third line are the
 * guest's and the second the neighbour's. The path helpers name the files made from it, in the
 * same place as the voices' own.
 */
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';

/** A scene of a few seconds, in the language that it was written in and in others: what a dub is. */
export interface DemoFilm {
  code: string;
  /** As it calls itself. */
  label: string;
  language: string;
  dir?: 'rtl';
  lines: readonly [string, string, string];
}

/**
 * The type demands at least one film, so the first can be read without a check.
 */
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

export const GUEST = { voice: designVoice({ Gender: 'female', Age: 'young adult' }, 3), color: '0x7ba4ff' };
export const NEIGHBOUR = {
  voice: designVoice({ Gender: 'male', Age: 'middle-aged', Pitch: 'low pitch' }, 1),
  color: '0xf0b860',
};

/** In every language a line has the time that it has in the first one. */
export const TURNS = [
  { who: GUEST, at: 0.6, seconds: 2.6 },
  { who: NEIGHBOUR, at: 3.7, seconds: 3.3 },
  { who: GUEST, at: 7.5, seconds: 2.1 },
] as const;
/**
 * The turns end at 3.2, 7.0 and 9.6, which leaves half a second between speakers and 0.6 after the
 * last. A longer turn has to move those behind it and this end.
 */
export const SCENE_SECONDS = 10.2;

export const demoFilmPath = ({ voices }: Service, name: string) => voices.pathOf(`demo-film-${name}`);
export const demoLinePath = (service: Service, { code }: DemoFilm, line: number) =>
  demoFilmPath(service, `${code}-${line + 1}.wav`);
