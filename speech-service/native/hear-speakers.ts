import { unreadable } from '../sound/readable-sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { surely } from './listen-surely.ts';
import type { HiredDiariser, ToldApart } from './ports.ts';

/** In longer pieces the time and memory that it takes to compare all moments with each other would grow beyond bounds. */
const PIECE_S = 180;

export interface PieceToldApart extends Pick<ToldApart, 'turns'> {
  end: number;
  voices: number[][];
}

/** Who speaks when in a recording, piece by piece, whatever its length; each piece has numbers of its own for the speakers. */
export async function* hearSpeakers(diariser: HiredDiariser, path: string, from = 0): AsyncGenerator<PieceToldApart> {
  const seconds = await SoundFile.open(path, (sound) => sound.seconds);
  if (seconds === undefined) throw unreadable();
  for (let start = from; start < seconds; start += PIECE_S) {
    const end = Math.min(seconds, start + PIECE_S);
    const { turns, voices } = await surely(() => diariser.tellApart({ path, start, end }));
    yield {
      end,
      turns: turns.map((turn) => ({ ...turn, start: turn.start + start, end: turn.end + start })),
      voices: voices.map((voice) => [...voice]),
    };
  }
}
