/*
 * Offers three timing runs on `window.book`: typing into the audiobook page's script field, typing
 * into a bare textarea, and moving the active word of the lyrics. Each mounts its content in place
 * of the last, waits for it to settle and hands one kind of change to `times`. What comes back is
 * the milliseconds for each change, layout included.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { Lyrics } from '#page/features/longform/audiobook/player/lyrics.tsx';
import { AudiobookPage } from '#page/features/longform/longform-page.tsx';
import { editLongform } from '#page/lib/longform/longform-session.ts';
import { buildLyricsTimeline } from '#page/lib/longform/lyrics-timeline.ts';
import { barePage } from '../bare-page.tsx';

const paragraph = 'The rain fell in torrents, except at times, when it was checked by a gust of wind. '.repeat(6);
const chapter = `# A chapter\n\n${`${paragraph}\n\n`.repeat(50)}`;
const write = (characters: number) => chapter.repeat(Math.ceil(characters / chapter.length)).slice(0, characters);

let root: Root | undefined;
function mount(content: React.ReactNode) {
  root?.unmount();
  root = createRoot(document.getElementById('root')!);
  // Rendered synchronously, so the content is in the document as soon as `mount` returns.
  flushSync(() => root!.render(content));
}

/** Milliseconds from the middle of the text on, for each change until everything has its place again. */
async function times(change: (at: number) => void, count: number): Promise<number[]> {
  const taken = [];
  for (let at = 0; at < count; at++) {
    // The pause lets work left over from the last change run outside the measured span.
    await new Promise((done) => setTimeout(done, 20));
    const start = performance.now();
    change(at);
    // Asking for a rectangle makes the browser do style and layout now, so their cost counts too.
    document.body.getBoundingClientRect();
    taken.push(performance.now() - start);
  }
  // The first ones only warm up.
  return taken.slice(2);
}

async function typeInto(selector: string): Promise<number[]> {
  await new Promise((done) => setTimeout(done, 1000));
  const field = document.querySelector<HTMLTextAreaElement>(selector)!;
  const middle = field.value.length / 2;
  field.focus();
  field.setSelectionRange(middle, middle);
  // Goes through the browser's own editing, so input events fire as for a key press. Of 12
  // letters, 10 figures remain.
  return times(() => document.execCommand('insertText', false, 'a'), 12);
}

function type(characters: number): Promise<number[]> {
  editLongform('audiobook', { script: write(characters) });
  mount(barePage(AudiobookPage));
  return typeInto('[data-slot=script-field] textarea');
}

/** The same text in a field without a page, which looks as ours does. */
function typeBare(characters: number): Promise<number[]> {
  mount(<textarea className="h-150 w-176 text-lg" defaultValue={write(characters)} />);
  return typeInto('textarea');
}

async function hear(characters: number): Promise<number[]> {
  const timeline = buildLyricsTimeline(write(characters), { duration: 3600 });
  const from = timeline.words.length >> 1;
  // Filled in while `Heard` renders, so it can be called only after `mount`.
  let next!: (active: number) => void;
  function Heard() {
    const [active, setActive] = useState(from);
    next = setActive;
    return <Lyrics timeline={timeline} active={active} onSeek={() => undefined} />;
  }
  mount(<Heard />);
  await new Promise((done) => setTimeout(done, 500));
  // The index moves with every step, since React would skip an unchanged one; the timeline needs
  // some 60 words after its middle.
  return times((at) => flushSync(() => next(from + at + 1)), 60);
}

Object.assign(window, { book: { type, typeBare, hear } });
