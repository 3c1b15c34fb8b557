/** The open story, audiobook and dub as one script that an end-to-end test runs in the application's window. */
import { playBackLocalStore } from '#page/lib/storage/local-store.ts';

/** They read what is kept as soon as they are loaded. */
export async function openDrafts() {
  await playBackLocalStore();
  const { editLongform, longformSession } = await import('#page/lib/longform/longform-session.ts');
  const { dubSession, patch } = await import('#page/lib/dubbing/dub-session.ts');
  const script = '# A chapter\n[voice:Ann] “Rain — again?” [pause] The night train was late.\n\n'.repeat(13_000);
  const line = 'Every word of this line was checked by somebody. '.repeat(20);
  const finished = { script, outputScript: script, output: 'novel.m4b', title: 'The night train' };
  const segments = Array.from({ length: 3000 }, (_, at) => ({
    id: String(at),
    start: at,
    end: at + 1,
    source: line,
    words: {},
  }));
  return {
    write: () => {
      editLongform('audiobook', finished);
      patch({ jobId: 'film', phase: 'editing', segments });
    },
    /** A key press in each. */
    type: () => {
      editLongform('audiobook', { script: `${script}The end.` });
      patch({ segments: segments.with(2999, { ...segments[2999]!, source: 'The end.' }) });
    },
    read: () => {
      const { audiobook } = longformSession.getState().drafts;
      const { segments: lines } = dubSession.getState();
      return {
        script: audiobook.script === `${script}The end.`,
        output: audiobook.outputScript === script && audiobook.output === 'novel.m4b',
        lines: lines.length === 3000 && lines.every(({ source }, at) => source === (at === 2999 ? 'The end.' : line)),
      };
    },
  };
}
