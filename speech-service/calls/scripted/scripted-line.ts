import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Service } from '../../service.ts';
import { designVoice } from '../../speech/designed-voice.ts';
import { toPhone } from '../../speech/phone-sound.ts';
import { PREVIEW_STEPS, speakInAdvance } from '../../speech/studio.ts';
import { writeVoice } from '../../speech/voice.ts';
import { readSamples, readWav } from '../../speech/wav.ts';
import type { ScratchFolder } from '../../state/scratch.ts';
import { type CallOrder, isLast, type Leg, type Line } from '../line.ts';
import { type PhoneScript, USUAL_SCRIPT } from './phone-script.ts';
import { ScriptedLeg } from './scripted-leg.ts';

const VOICE = designVoice('male, elderly, low pitch', 1);
const CALLER = '+15550100177';
const LISTENING_MS = 10_000;

/** A telephone network of one phone, all within this program: for tests, and for trying calls out. */
export class ScriptedLine implements Line {
  readonly #service: Service;
  #answer: (leg: Leg) => boolean = () => false;

  constructor(service: Service) {
    this.#service = service;
  }

  dial = ({ to }: CallOrder): Leg => this.#phone(to);

  answerWith(answer: (leg: Leg) => boolean) {
    this.#answer = answer;
  }

  lacks = () => [];

  /** The person at the phone calls by themselves. Gives whether anybody talks with them. */
  call(): Promise<boolean> {
    const leg = this.#phone(CALLER);
    return new Promise((resolve) => {
      leg.watch((state) => {
        if (state.name === 'answered') resolve(this.#answer(leg));
        else if (isLast(state)) resolve(false);
      });
    });
  }

  #phone(number: string): ScriptedLeg {
    const script: Required<PhoneScript> = { ...USUAL_SCRIPT, ...this.#service.conditions.phone };
    const room = this.#service.scratch.folder();
    const says = script.goes === 'answers' ? script.says : [];
    const leg = new ScriptedLeg(
      number,
      script,
      room.path().then((folder) => this.#record(says, folder)),
    );
    leg.watch((state) => {
      // The last words are still being listened to.
      if (isLast(state)) setTimeout(() => void this.#forget(room), LISTENING_MS).unref();
    });
    return leg;
  }

  async #forget(room: ScratchFolder) {
    const folder = await room.path();
    this.#service.familiar = this.#service.familiar.filter(({ path }) => dirname(path) !== folder);
    await room.remove();
  }

  /** Their words are known wherever they are heard. */
  async #record(says: readonly string[], folder: string): Promise<Int16Array[]> {
    const sounds: Int16Array[] = [];
    for (const [i, text] of says.entries()) {
      const path = join(folder, `${i}.wav`);
      const wish = { text, voice: VOICE, craft: { steps: PREVIEW_STEPS } };
      const seconds = await speakInAdvance(this.#service, wish, path, AbortSignal.timeout(60_000));
      const file = await readFile(path);
      const wav = readWav(file)!;
      sounds.push(toPhone(readSamples(file.subarray(wav.start, wav.start + wav.length), wav)));
      this.#service.familiar.push({ path, text, seconds, voice: writeVoice(VOICE), language: 'English' });
    }
    return sounds;
  }
}
