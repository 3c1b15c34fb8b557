import type { Turn } from '../hearing/who-speaks.ts';
import type { PieceToldApart } from './hear-speakers.ts';

/** The cosine between two recordings of one person's voice is hardly lower, and that between two people hardly as high. */
const SAME = 0.5;
/** Less speech tells too little of a voice to be called another one. */
const SHORTEST_S = 1.5;

type Voice = readonly number[];

const dot = (one: Voice, other: Voice) => one.reduce((sum, value, i) => sum + value * other[i]!, 0);
const likeness = (one: Voice, other: Voice) => dot(one, other) / Math.sqrt(dot(one, one) * dot(other, other) + 1e-12);

interface Speaker {
  voice: Voice;
  /** In which pieces, and by which numbers there. */
  heard: { piece: number; speaker: number }[];
}

/** Finds the people again who speak in several pieces. There are `most` at most, if told so. */
export function joinSpeakers(pieces: readonly PieceToldApart[], most = Infinity): Turn[] {
  const known: Speaker[] = [];
  // Who speaks longest is known best, and the others are compared with them.
  for (const { seconds, ...speaker } of speakersIn(pieces).toSorted((one, other) => other.seconds - one.seconds)) {
    const likenesses = known.map(({ voice }) => likeness(voice, speaker.voice));
    const nearest = Math.max(...likenesses);
    const isKnown = known.length > 0 && (known.length >= most || seconds < SHORTEST_S || nearest >= SAME);
    if (!isKnown) known.push(speaker);
    else {
      const same = known[likenesses.indexOf(nearest)]!;
      same.voice = same.voice.map((value, i) => value + speaker.voice[i]!);
      same.heard.push(...speaker.heard);
    }
  }
  const numberOf = (piece: number, speaker: number) =>
    known.findIndex(({ heard }) => heard.some((one) => one.piece === piece && one.speaker === speaker));
  return pieces.flatMap(({ turns }, piece) =>
    turns.map((turn) => ({ ...turn, speaker: numberOf(piece, turn.speaker) })),
  );
}

/** Voices count by how long they speak. */
const speakersIn = (pieces: readonly PieceToldApart[]) =>
  pieces.flatMap(({ turns, voices }, piece) =>
    voices.map((voice, speaker) => {
      const own = turns.filter((turn) => turn.speaker === speaker);
      const seconds = own.reduce((sum, { start, end }) => sum + end - start, 0);
      const scale = seconds / Math.sqrt(dot(voice, voice) + 1e-12);
      return { seconds, voice: voice.map((value) => value * scale), heard: [{ piece, speaker }] };
    }),
  );
