import { EngineFailure } from './kept-model.ts';
import type { Extract, Heard, Said, Sound } from './ports.ts';

/** Times count from the beginning of the whole recording, at whose second `start` this sound begins. */
export function later({ lines, ...heard }: Heard, start: number): Heard {
  const move = <T extends Said>(said: T) => ({ ...said, start: said.start + start, end: said.end + start });
  return { ...heard, lines: lines.map((line) => ({ ...move(line), words: line.words?.map(move) })) };
}

/** One who loses the engine in the middle of a long recording or a dictation has it tried once more. */
export const surely = <Result>(work: () => Promise<Result>): Promise<Result> =>
  work().catch((error: unknown) => {
    if (error instanceof EngineFailure) return work();
    throw error;
  });

export async function listenSurely<Kind extends Sound | Extract>(
  listener: { listen: (sound: Kind, wish: { language?: string | undefined }) => Promise<Heard> },
  sound: Kind & { start: number },
  language?: string,
): Promise<Heard> {
  return later(await surely(() => listener.listen(sound, { language })), sound.start);
}
