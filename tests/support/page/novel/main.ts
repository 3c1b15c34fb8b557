import { editLongform } from '#page/lib/longform/longform-session.ts';
import {
  parseCastNames,
  parseChapterOutline,
  scriptStats,
  validateScript,
} from '#page/lib/longform/script-analysis.ts';

const paragraph =
  '[voice:Ann] “It was a dark — and stormy night,” she said. [pause] The rain fell in torrents. '.repeat(8);
const chapter = `# A chapter\n\n${`${paragraph}\n\n`.repeat(12)}`;

function write(characters: number, typed: string): string {
  const text = chapter.repeat(characters / chapter.length);
  // As a field gives it: a text in one piece.
  return Object.assign(document.createElement('textarea'), { value: text + typed }).value;
}

/** All that is shown of a manuscript beside its words. */
function read(text: string): number {
  const started = performance.now();
  parseChapterOutline(text);
  scriptStats(text);
  parseCastNames(text);
  validateScript(text);
  return performance.now() - started;
}

/** The longest time in which the page did nothing else, from a key press until the text is on the disk. */
async function holdOf(text: string): Promise<number> {
  let longest = 0;
  editLongform('audiobook', { script: text });
  const until = performance.now() + 500;
  for (let last = performance.now(); last < until;) {
    await new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

/** Milliseconds for each round. */
async function times(work: (round: number) => number | Promise<number>): Promise<number[]> {
  const taken: number[] = [];
  // The first rounds only warm up, and write the text for the first time.
  for (let round = -5; round < 15; round++) {
    const ms = await work(round);
    if (round >= 0) taken.push(ms);
  }
  return taken;
}

Object.assign(window, {
  novel: {
    read: (characters: number) => times((round) => read(write(characters, String(round)))),
    save: (characters: number) => times((round) => holdOf(write(characters, String(round)))),
  },
});
