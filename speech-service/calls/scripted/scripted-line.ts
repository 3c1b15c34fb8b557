/*
 * Stands in for a telephone network with phones that follow a script, whether they are dialled or
 * call in themselves. Both ways build a leg from the usual script and the conditions of the
 * service, and start recording its lines at once. Recordings are kept by their text, so later
 * calls with the same words need no new synthesis.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type PhoneScript, USUAL_SCRIPT } from '../../control/phone-script.ts';
import type { Service } from '../../service.ts';
import { designVoice } from '../../speech/designed-voice.ts';
import { readSamples, readWav } from '../../sound/wav.ts';
import type { ScratchFolder } from '../../state/scratch.ts';
import { toPhone } from '../../studio/phone-sound.ts';
import { PREVIEW_STEPS, speakInAdvance } from '../../studio/studio.ts';
import { type CallOrder, isLast, type Leg, type Line } from '../line.ts';
import { ScriptedLeg } from './scripted-leg.ts';

const VOICE = designVoice({ Gender: 'male', Age: 'elderly', Pitch: 'low pitch' }, 1);
const CALLER = '+15550100177';
const RECORDING_MS = 60_000;

/** A telephone network of one phone, all within this program: for tests, and for trying calls out. */
export class ScriptedLine implements Line {
  readonly #service: Service;
  /** What people have said once already, for as long as the service runs. */
  readonly #sounds = new Map<string, Promise<Int16Array>>();
  readonly #room: ScratchFolder;
  /**
   * Until `answerWith` is called, nobody takes incoming calls and `call` gives false.
   */
  #answer: (leg: Leg) => boolean = () => false;

  constructor(service: Service) {
    this.#service = service;
    this.#room = service.scratch.folder();
  }

  dial = ({ to }: CallOrder): Leg => this.#phone(to);

  answerWith(answer: (leg: Leg) => boolean) {
    this.#answer = answer;
  }

  lacks = () => [];
  whyNoGreeting = () => undefined;
  readonly greeting = '';
  readonly speaker = { voice_id: '', engine: '' };

  /** The person at the phone calls by themselves. Gives whether anybody talks with them. */
  call(): Promise<boolean> {
    const leg = this.#phone(CALLER);
    return new Promise((resolve) => {
      // A promise settles only once, so the end of an answered call no longer changes the result.
      leg.watch((state) => {
        if (state.name === 'answered') resolve(this.#answer(leg));
        else if (isLast(state)) resolve(false);
      });
    });
  }

  #phone(number: string): ScriptedLeg {
    // Read anew for each phone: changed conditions count from the next call on, and override the
    // usual script field by field.
    const script: Required<PhoneScript> = { ...USUAL_SCRIPT, ...this.#service.conditions.phone };
    // Voicemail and phones that nobody answers get no lines, so nothing is recorded for them.
    const says = script.goes === 'answers' ? script.says : [];
    return new ScriptedLeg(number, script, Promise.all(says.map((text) => this.#soundOf(text))));
  }

  #soundOf(text: string): Promise<Int16Array> {
    // The promise is stored before anything is awaited, so a text that occurs twice in one script
    // is recorded once, and the growing size gives each new text its own file name: `0.wav`, then
    // `1.wav`.
    const sound = this.#sounds.get(text) ?? this.#record(text, `${this.#sounds.size}.wav`);
    this.#sounds.set(text, sound);
    return sound;
  }

  async #record(text: string, name: string): Promise<Int16Array> {
    const path = join(await this.#room.path(), name);
    const wish = { text, voice: VOICE, craft: { steps: PREVIEW_STEPS } };
    await speakInAdvance(this.#service, wish, path, AbortSignal.timeout(RECORDING_MS));
    const file = await readFile(path);
    const wav = readWav(file)!;
    return toPhone(readSamples(file.subarray(wav.start, wav.start + wav.length), wav));
  }
}
