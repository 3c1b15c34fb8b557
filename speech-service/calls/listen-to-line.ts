import { joinSound } from './line-sound.ts';
import { detectVoice, FRAME } from './voice-activity.ts';

const frames = (seconds: number) => Math.round(seconds / 0.03);

/** So much voice within a moment is more than a cough or a knock. */
const BEGINS = { voiced: frames(0.18), within: frames(0.3) };
/** After so long a silence the speaker has finished. */
const PAUSE = frames(0.75);
/** The first sounds of a word are quiet. */
const BEFORE = frames(0.4);
/** Nobody is listened to for longer at a time. */
const LONGEST = frames(30);
/** So often the words so far are looked for. */
const LOOK = frames(0.75);

export interface Listener {
  /** Somebody begins to speak, with what was heard last. Gives whether to listen to them. */
  begins: (recent: Int16Array) => boolean;
  /** They speak on; all that they have said since they began. */
  goesOn: (sound: Int16Array) => void;
  /** They have finished. */
  ends: (sound: Int16Array) => void;
}

/** Hears on a line when somebody speaks, until the line ends. */
export async function listenToLine(line: AsyncIterable<Int16Array>, listener: Listener): Promise<void> {
  const detector = await detectVoice();
  let rest = new Int16Array(0);
  /** The last frames while nobody speaks, all since they began while somebody does. */
  let heard: Int16Array[] = [];
  let voiced: boolean[] = [];
  let speaking = false;
  let silence = 0;

  const finish = () => {
    if (speaking) listener.ends(joinSound(heard));
    speaking = false;
    [heard, voiced] = [[], []];
  };

  const hear = (frame: Int16Array) => {
    const isVoiced = detector.isVoiced(frame);
    heard.push(frame);
    if (speaking) {
      silence = isVoiced ? 0 : silence + 1;
      if (silence >= PAUSE || heard.length >= LONGEST) finish();
      else if (heard.length % LOOK === 0) listener.goesOn(joinSound(heard));
      return;
    }
    voiced.push(isVoiced);
    if (heard.length > BEFORE + BEGINS.within) heard.shift();
    if (voiced.length > BEGINS.within) voiced.shift();
    if (voiced.filter(Boolean).length < BEGINS.voiced) return;
    speaking = listener.begins(joinSound(heard));
    silence = 0;
    voiced = [];
  };

  try {
    for await (const piece of line) {
      rest = Int16Array.from(joinSound([rest, piece]));
      let at = 0;
      for (; at + FRAME <= rest.length; at += FRAME) hear(rest.slice(at, at + FRAME));
      rest = rest.slice(at);
    }
    finish();
  } finally {
    detector.close();
  }
}
