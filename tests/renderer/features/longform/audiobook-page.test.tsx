/*
 * Drives the audiobook page in a browser against scripted backend answers, and checks both what is
 * on the screen and the draft that the longform session keeps. show() puts a draft into the
 * session, then registers the answers, then mounts the page, so the first drawing already has its
 * book. Tests that follow a render hold its event stream in their own hands through
 * renderStream(), and tell the page one event after another. The session lives outside the page,
 * which lets a test read the draft directly or swap the book under an open page with
 * replaceLongform.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AudiobookPage, StoriesPage } from '#page/features/longform/longform-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { joinFacts, joinWay } from '#page/i18n/joined.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { blankLongformDraft, type LongformDraft } from '#page/lib/longform/draft.ts';
import { longformSession, replaceLongform, updateDraft } from '#page/lib/longform/longform-session.ts';
import { stopLongform } from '#page/lib/longform/render.ts';
import { toast } from '#page/lib/toast.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

/**
 * Asks the store anew at each call, so that a poll sees later changes. A draft kept in a constant
 * could go on showing the state of its moment.
 */
const draft = () => longformSession.getState().drafts.audiobook;
/**
 * Without exact, a name would also find buttons that merely contain it, in upper or lower case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const script = page.getByRole('textbox', { name: tr('clone.script'), exact: true });
/**
 * Gives the textarea itself, for its caret, selection and scroll position. element() doesn't wait:
 * it throws while the field isn't there.
 */
const field = () => script.element() as HTMLTextAreaElement;
const create = button(tr('audiobook.create'));

// The query client is shared by these tests, so an answer cached in one could otherwise turn up in
// the next.
beforeEach(() => queryClient.clear());
afterEach(() => {
  // Comes first, so that a render still under way ends while the stubbed globals of its test are
  // in place.
  stopLongform();
  vi.unstubAllGlobals();
});

async function show(
  given: Partial<LongformDraft> = {},
  answers: Parameters<typeof answerRequests>[0] = {},
  width = 1280,
) {
  replaceLongform('audiobook', given);
  const engine = { id: 'choir', display_name: 'Choir', available: true };
  // The test's own answers are spread last, so a key such as 'GET /profiles' replaces the default
  // one. That is how a test gets by with a single voice instead of two.
  const requests = answerRequests({
    'GET /engines': { body: { tts: { active: 'choir', backends: [engine] } } },
    'GET /profiles': { body: [voice('Ida'), voice('Otto')] },
    'GET /audiobook/jobs': { body: { jobs: [] } },
    ...answers,
  });
  const { unmount } = await showStudio({
    pages: { '/audiobook': AudiobookPage, '/stories': StoriesPage },
    width,
    // Styles that query the workspace container need an ancestor of that name, and h-dvh gives the
    // page a bounded height.
    frame: () => (
      <main className="@container/workspace flex h-dvh flex-col">
        <Outlet />
      </main>
    ),
  });
  return { requests, unmount };
}

/** The backend's side of a render: what it says, and whether somebody still listens. */
function renderStream() {
  let out!: ReadableStreamDefaultController<Uint8Array>;
  const left = Promise.withResolvers<void>();
  // start runs inside the constructor, so out is set before anything below can use it. The ! in
  // its declaration tells TypeScript so.
  const body = new ReadableStream<Uint8Array>({ start: (controller) => void (out = controller) });
  const answer = ({ signal }: Request) => {
    // When the page gives up the request, the stream fails with the same reason, as the body of a
    // real fetch would, and left settles. A test that awaits left therefore knows that the request
    // itself was aborted.
    signal.addEventListener('abort', () => {
      out.error(signal.reason);
      left.resolve();
    });
    // A stream can be read once, so one renderStream() serves one request. A test in which two
    // renders start needs two of them.
    return { body };
  };
  // Each event is one line of JSON behind “data: ”, ended by a single newline and not by the blank
  // line that closes an event in the event stream format. The body carries bytes, hence the
  // encoder.
  const tell = (event: object) => out.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n`));
  return { answer, tell, end: () => out.close(), left: left.promise };
}

test('the only voice narrates without being chosen', async () => {
  await show({ script: 'One' }, { 'GET /profiles': { body: [voice('Ida')] } });
  // The draft came without a voice. The page can fill it in only after the profiles have arrived,
  // so this has to be polled.
  await expect.poll(() => draft().voice).toBe('Ida');
});

test('markup is written by the toolbar, and Ctrl+Z takes back that and what was typed before', async () => {
  await show({ script: 'One two three' });
  // Returns the text together with both ends of the selection, because where typing goes on
  // matters as much as what was inserted. Offsets count in “One two three”, where 4 to 7 is “two”.
  const act = async (tool: string, start: number, end = start) => {
    field().focus();
    field().setSelectionRange(start, end);
    await button(tr(tool as 'audiobook.insert_slow')).click();
    return [field().value, field().selectionStart, field().selectionEnd];
  };
  // The caret lands behind the closing tag: 4 for “One ”, 6 for [slow], 3 for “two” and 7 for
  // [/slow] make 20.
  expect(await act('audiobook.insert_slow', 4, 7)).toEqual(['One [slow]two[/slow] three', 20, 20]);
  await userEvent.keyboard('{Control>}z{/Control}');
  // With nothing selected the caret goes between the tags instead, at 4 + 6 = 10, so the next
  // words fall inside them. That the text is whole again shows that the undo took back the tags in
  // one step.
  expect(await act('audiobook.insert_fast', 4)).toEqual(['One [fast][/fast]two three', 10, 10]);
  await userEvent.keyboard('{Control>}z{/Control}');
  // The heading gets a line of its own, and the caret stands at 7, behind “# ” and before the
  // second newline, ready for the title.
  expect(await act('audiobook.insert_chapter', 4)).toEqual(['One \n# \ntwo three', 7, 7]);
  await userEvent.keyboard('Noon');
  expect(draft().script).toBe('One \n# Noon\ntwo three');
  // The typed title is one step and the heading another, so two presses lead back to “One two
  // three”, from which the next tool starts.
  await userEvent.keyboard('{Control>}z{/Control}{Control>}z{/Control}');
  // NAME is left selected, from 7 to 11, so that typing replaces it.
  expect(await act('audiobook.insert_voice', 0)).toEqual(['[voice:NAME]One two three', 7, 11]);
  await userEvent.keyboard('Ida');
  expect(draft().script).toBe('[voice:Ida]One two three');
  await expect.element(page.getByText(tr('audiobook.cast_note', { count: 1, names: 'Ida' }))).not.toBeInTheDocument();

  await button(tr('audiobook.insert_reactions')).click();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  // The focus has to come back from the menu by itself, and may take a moment. The reaction then
  // stands where the caret was before the menu opened, right behind [voice:Ida].
  await expect.poll(() => document.activeElement).toBe(field());
  expect(draft().script).toMatch(/^\[voice:Ida\]\[[a-z]+\]One/);
});

// These three don't treat a selection alike. A pause goes in front of the words and leaves them
// selected, a voice encloses them and selects its placeholder, and a chapter puts them below the
// heading with nothing selected.
test.each([
  ['audiobook.insert_pause', 'One [pause 0.5s]two three', 'two'],
  ['audiobook.insert_voice', 'One [voice:NAME]two[voice:] three', 'NAME'],
  ['audiobook.insert_chapter', 'One \n# \ntwo three', ''],
] as const)('%s keeps the selected words', async (tool, script, selected) => {
  await show({ script: 'One two three' });
  field().focus();
  field().setSelectionRange(4, 7);
  await button(tr(tool)).click();
  const { value, selectionStart, selectionEnd } = field();
  expect([value, value.slice(selectionStart, selectionEnd), draft().script]).toEqual([script, selected, script]);
});

test('no tool tears a mark apart', async () => {
  await show();
  const text = '[voice:Ida]One [aside] [[two|too]]';
  // Fills in the whole text again each time, so that the offsets taken from text hold for every
  // case.
  const write = async (start: number, end: number) => {
    await script.fill(text);
    field().setSelectionRange(start, end);
    await button(tr('audiobook.insert_slow')).click();
    return field().value;
  };
  const at = (words: string) => text.indexOf(words);
  // Both ends lie inside [voice:Ida], at 7 and 10. They move behind the mark, to 11, and an empty
  // pair of tags is left.
  expect(await write(at('Ida'), at(']'))).toBe('[voice:Ida][slow][/slow]One [aside] [[two|too]]');
  // The start moves behind the voice mark again. [aside] isn't a mark but plain words in brackets,
  // so the end stays at 17, in the middle of it.
  expect(await write(at('Ida'), at('side'))).toBe('[voice:Ida][slow]One [a[/slow]side] [[two|too]]');
  // Here the end lies inside [[two|too]], which counts as a mark. It moves back to the front of
  // the mark, since words before it are selected.
  expect(await write(at('side'), at('|'))).toBe('[voice:Ida]One [a[slow]side] [/slow][[two|too]]');
  // A mark that is selected as a whole is enclosed like any other text.
  expect(await write(0, at('One'))).toBe('[slow][voice:Ida][/slow]One [aside] [[two|too]]');
});

test('Ctrl+Z in the script never changes the title, nor the other way round', async () => {
  await show({ title: 'Harbour' });
  const title = page.getByRole('textbox', { name: tr('audiobook.meta_title'), exact: true });
  const undo = '{Control>}z{/Control}';
  await script.click();
  await userEvent.keyboard('One');
  await title.click();
  // The first undo takes back the “s”. The second finds nothing more to undo in the title, and
  // must not reach for the script, although that was typed before.
  await userEvent.keyboard(`{End}s${undo}${undo}`);
  expect([draft().title, draft().script]).toEqual(['Harbour', 'One']);
  await userEvent.keyboard('{End} lights');
  await script.click();
  // More presses than “One” needs: those left over must not take “ lights” away from the title,
  // nor move the focus there.
  await userEvent.keyboard(undo.repeat(4));
  expect([draft().title, draft().script]).toEqual(['Harbour lights', '']);
  expect(document.activeElement).toBe(field());
});

test('a chapter in the outline leads to its text below the heading, also when words were typed a moment ago', async () => {
  // 8000 characters for each chapter, so that the second heading lies well below what the field
  // can show.
  const body = 'Rain and more rain. '.repeat(400);
  await show({ script: `# One\n${body}\n# Two\n${body}` });
  const second = button(tr('audiobook.jump_chapter', { title: 'Two' }));
  await expect.element(second).toBeVisible();
  field().focus();
  field().setSelectionRange(0, 0);
  // Moves the second heading by five characters. An outline still holding the old offsets would
  // put the caret too early, and the jump follows at once.
  await userEvent.keyboard('New. ');
  await second.click();
  expect(field().scrollTop).toBeGreaterThan(field().clientHeight);
  await userEvent.keyboard('Noon. ');
  // The caret stands at the start of the line after the heading, not in the heading and not
  // somewhere in the visible text.
  expect(field().value).toContain('\n# Two\nNoon. Rain');
  await expect.element(second).toHaveAttribute('aria-current', 'true');
});

test('a book is made with its cast and settings, tells how far it is, and is there to hear and to save', async () => {
  const stream = renderStream();
  const sent: unknown[] = [];
  await show(
    { title: 'Harbour' },
    {
      'POST /export/record': { body: {} },
      'POST /audiobook': async (request) => {
        // Keeps the settings for the checks below and then passes the request on, because the
        // stream needs its signal to notice an abort.
        sent.push(await request.json());
        return stream.answer(request);
      },
    },
  );
  // Script and voice are both missing, and the script is named first. The voice is asked for once
  // there is something to read, as with two profiles none is chosen by itself.
  await expect.element(page.getByText(tr('audiobook.blocked.no_script'))).toBeVisible();
  await script.fill('# One\nHello. [voice:Ben] Hi.\n# Two\nBye.');
  await expect.element(page.getByText(tr('audiobook.blocked.voice'))).toBeVisible();
  await page.getByRole('option', { name: 'Ida' }).first().click();
  await page.getByText('Ben', { exact: true }).click();
  // The narrator is offered the same voices, so Otto is looked for inside Ben's own list.
  await page
    .getByRole('listbox', { name: `${tr('audiobook.cast')}: Ben` })
    .getByRole('option', { name: 'Otto' })
    .click();
  await page.getByText(tr('audiobook.expressive'), { exact: true }).click();
  await page.getByRole('switch', { name: tr('audiobook.trim_edges') }).click();
  // Its second click lands on “Stop”.
  await create.dblClick();

  // An array in toMatchObject must agree in length, so this also proves that the double click sent
  // one request. The render has to survive the second click too: on an aborted stream, the first
  // event told below would throw.
  await expect
    .poll(() => sent)
    .toMatchObject([
      {
        default_voice: 'Ida',
        voice_map: { Ben: 'Otto' },
        trim_edges: true,
        metadata: { title: 'Harbour' },
        format: 'm4b',
      },
    ]);
  // toMatchObject lets further keys pass, so a key that must be absent needs a check of its own.
  expect(sent[0]).not.toHaveProperty('num_step');
  stream.tell({ type: 'started', chapters: 2 });
  // The rate is rounded to two decimals for display, 4.118 to 4.12.
  stream.tell({ type: 'progress', fraction: 0.25, eta_s: 90, rtf: 4.118 });
  await expect.element(page.getByText(tr('audiobook.realtime', { rate: '4.12' }))).toBeVisible();
  await expect.element(script).toBeDisabled();
  stream.tell({ type: 'chapter', index: 0, title: 'One', duration_s: 2 });
  // A chapter that fails doesn't end the render. Indexes count from 0, so this is the second of
  // the two, and the same index comes back in failed_chapters.
  stream.tell({ type: 'chapter_error', index: 1, title: 'Two', reason: 'No breath' });
  await expect.element(page.getByText(`${tr('audiobook.failed_tag')}: No breath`, { exact: false })).toBeVisible();
  stream.tell({ type: 'done', output: 'books/Harbour.m4b', cached_chapters: 0, failed_chapters: [1] });
  stream.end();

  await expect.element(page.getByRole('region', { name: tr('audiobook.ready') })).toBeVisible();
  await expect.element(button(tr('audiobook.download_cues'))).toBeVisible();
  await expect.element(create).toBeEnabled();
  expect(draft()).toMatchObject({ output: 'books/Harbour.m4b', outputFailedChapters: 1 });
  // The sound is compared with the present text and not with whether somebody has edited: emptying
  // the script makes it outdated, and putting back exactly the same words makes it current again.
  const old = page.getByText(tr('audiobook.outdated'));
  expect(old.elements()).toHaveLength(0);
  const written = draft().script;
  await script.fill('');
  await expect.element(old).toBeVisible();
  await script.fill(written);
  await expect.element(old).not.toBeInTheDocument();
  // Of sounds that earlier versions have made only the manuscript is known.
  updateDraft('audiobook', { outputMark: '' });
  await expect.element(old).not.toBeInTheDocument();
  await script.fill(`${written}!`);
  await expect.element(old).toBeVisible();

  // The message must name the path that the bridge reports, which is not the one under which the
  // backend made the book.
  bridgeDouble({ files: { saveAudio: () => Promise.resolve({ canceled: false, path: '/books/My harbour.m4b' }) } });
  await button(tr('audiobook.download')).click();
  await expect.element(page.getByText(tr('clone.saved_to', { path: '/books/My harbour.m4b' }))).toBeVisible();
});

test('a stopped book is gone on with by one button, and another one by its own', async () => {
  const streams = [renderStream(), renderStream()];
  let at = 0;
  // The route answers through a function that reads this variable at each request, so a new list
  // counts from the next request on.
  let listed: object[] = [];
  await show(
    { script: '# The pier\nHello', voice: 'Ida' },
    {
      'POST /audiobook': (request) => streams[at++]!.answer(request),
      'GET /audiobook/jobs': () => ({ body: { jobs: listed } }),
    },
  );
  await create.click();
  streams[0]!.tell({ type: 'started', chapters: 9 });
  await expect
    .element(page.getByText(tr('audiobook.progress_summary', { current: 1, total: 9 })).first())
    .toBeVisible();
  // Set before stopping, because the page asks for the jobs again after that and has to find this
  // one.
  listed = [{ job_id: 'a', type: 'audiobook', title: '', total_chapters: 9, chapters_done: 3 }];
  await button(tr('common.stop')).click();
  const offer = page.getByRole('region', { name: tr('audiobook.recovery_title') });
  // The job has no title. “The pier” stands nowhere but in the script's heading, and the offer
  // still has to know it at the end, when the draft holds another book.
  await expect.element(offer.getByText('The pier')).toBeVisible();
  await expect.element(create).not.toBeInTheDocument();
  expect(page.getByText(tr('audiobook.stopped_note')).elements()).toHaveLength(0);

  // The book on the page is gone on with through POST /audiobook, the same route as for a new one,
  // which makes at rise to 2.
  await offer.getByRole('button', { name: tr('common.resume') }).click();
  await expect.element(button(tr('common.stop'))).toBeVisible();
  // Waits until the second request has arrived, so that the stop below meets a render that really
  // runs.
  await expect.poll(() => at).toBe(2);
  stopLongform();
  await expect.element(offer).toBeVisible();
  // With another book open, the button to create is back beside the offer, since the two now
  // concern different books.
  replaceLongform('audiobook', { script: 'Another book', voice: 'Ida' });
  await expect.element(create).toBeEnabled();
  await expect.element(offer.getByText('The pier')).toBeVisible();
});

test('stopping closes the line to the backend, and what was begun is offered again', async () => {
  const stream = renderStream();
  // The first two count as one book, as their titles differ only in case and spaces, and the later
  // one stands for both. Their times are in seconds and in milliseconds: on the same scale the
  // second is 100 seconds later. The story is not offered on this page.
  const jobs = [
    {
      job_id: 'a',
      type: 'audiobook',
      title: 'Harbour',
      total_chapters: 9,
      chapters_done: 3,
      created_at: 1_700_000_000,
    },
    {
      job_id: 'b',
      type: 'audiobook',
      title: ' harbour ',
      total_chapters: 9,
      chapters_done: 4,
      created_at: 1_700_000_100_000,
    },
    { job_id: 'c', type: 'story', title: 'Fog', total_chapters: 2, chapters_done: 1 },
  ];
  let listed: object[] = [];
  // Both mounts share these answers. Of the jobs only b has a resume route here, so the message
  // “Enough” also proves which of the two was chosen.
  const answers = {
    'POST /audiobook': stream.answer,
    'POST /audiobook/resume/b': () => ({ status: 500, body: { detail: 'Enough' } }),
    'GET /audiobook/jobs': () => ({ body: { jobs: listed } }),
  };
  const { unmount } = await show({ script: 'Hello', voice: 'Ida' }, answers);
  await create.click();
  stream.tell({ type: 'started', chapters: 9 });
  listed = jobs;
  await button(tr('common.stop')).click();
  // Settles when the request is aborted. If the page merely hid its progress, the test would hang
  // here until it times out.
  await stream.left;
  await expect.element(page.getByText(tr('audiobook.stopped_note'))).toBeVisible();
  await expect.element(page.getByText(tr('audiobook.recovery_progress', { done: 4, total: 9 }))).toBeVisible();
  expect(page.getByText(tr('audiobook.recovery_title')).elements()).toHaveLength(1);
  // The open draft has no title that fits the job, so this one goes by its id to the resume route,
  // unlike a job that belongs to the open book.
  await button(tr('common.resume')).click();
  await expect.element(page.getByText('Enough')).toBeVisible();

  const offer = page.getByRole('region', { name: tr('audiobook.recovery_title') });
  await offer.getByRole('button', { name: tr('common.dismiss') }).click();
  // The dismissal has to outlast the page: the backend goes on listing the same jobs at the second
  // mount.
  await unmount();
  await show({}, answers);
  await expect.element(create).toBeVisible();
  await expect.element(page.getByText(tr('audiobook.recovery_title'))).not.toBeInTheDocument();
});

test('that a book was stopped is told there alone, and under no other one', async () => {
  const stream = renderStream();
  await show({ script: 'Hello', voice: 'Ida' }, { 'POST /audiobook': stream.answer });
  const note = page.getByText(tr('audiobook.stopped_note'));
  await create.click();
  await button(tr('common.stop')).click();
  await expect.element(note).toBeVisible();
  location.hash = '/stories';
  // Waits for the other page to be drawn, as the note would also be missing between the two.
  await expect.element(button(tr('stories.generateAll'))).toBeVisible();
  await expect.element(note).not.toBeInTheDocument();
  location.hash = '/audiobook';
  await expect.element(note).toBeVisible();
  replaceLongform('audiobook', { script: 'Another book', voice: 'Ida' });
  await expect.element(note).not.toBeInTheDocument();
});

test('a wrong answer about unfinished books is told, and the page stays', async () => {
  // jobs is an object here where a list belongs. That has to end in the message about loading, and
  // not in an error while the page is drawn.
  await show({}, { 'GET /audiobook/jobs': { body: { jobs: { a: 1 } } } });
  await expect.element(page.getByText(tr('audiobook.recovery_load_failed'))).toBeVisible();
  await expect.element(create).toBeVisible();
});

/**
 * The content of the file doesn't matter, because the scripted answer decides what was read from
 * it.
 */
const upload = (name = 'book.epub') =>
  page
    .getByLabelText(tr('audiobook.import'))
    .last()
    .upload(new File(['x'], name));

test('an import asks before it replaces a script, and nothing else, once the file was read, and comes too late for another book', async () => {
  const late = Promise.withResolvers<{ body: object }>();
  // Read at each request, so the one route registered below can first fail, then succeed, then
  // keep the page waiting.
  let answer: () => object | Promise<{ body: object }> = () => ({ status: 422, body: { detail: 'Protected.' } });
  // All that belongs to the book besides its words. An import leaves these as they are, except for
  // projectId, which is dropped once the script is replaced.
  const details = {
    title: 'Fog',
    metadata: { author: 'Ann' },
    cover: { path: 'fog.png', name: 'Fog' },
    projectId: 'fog',
    output: 'fog.m4b',
    voice: 'Ida',
  };
  await show({ script: 'Old words', ...details }, { 'POST /audiobook/import': () => answer() as never });
  await upload();
  await expect.element(page.getByText('Protected.')).toBeVisible();
  // The question comes after the file was read, so a file that can't be read never leads to one.
  expect(page.getByRole('dialog').elements()).toHaveLength(0);

  const say = vi.spyOn(toast, 'info');
  answer = () => ({ body: { text: '# New', title: 'Harbour', author: 'Nora', lacks_imprint: true } });
  await upload();
  await expect.element(button(tr('audiobook.import_confirm'))).toBeVisible();
  // Until the answer is given, nothing has changed in the draft.
  expect(draft()).toMatchObject({ script: 'Old words', ...details });
  // Title and author of the file stand against those of the draft. As they differ, the question
  // also says that this may be another book, and names the way to begin a new project.
  const names = {
    file: joinFacts(['Harbour', 'Nora']),
    kept: joinFacts(['Fog', 'Ann']),
    way: joinWay([tr('projects.title'), tr('projects.create')]),
  };
  await expect.element(page.getByText(tr('audiobook.import_other_book', names))).toBeVisible();
  await button(tr('audiobook.import_confirm')).click();
  await expect.poll(() => field().value).toBe('# New');
  expect(say).toHaveBeenCalledExactlyOnceWith(tr('audiobook.import_lacks_imprint'));
  // Saving it must not replace the old manuscript.
  expect(draft()).toMatchObject({ ...details, projectId: null });
  // The question has the same name as the field for files, until it has faded.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  answer = () => late.promise;
  await upload();
  await expect.element(script).toBeDisabled();
  // The book is swapped while the file is still being read, so the text that arrives belongs to a
  // draft that is gone.
  replaceLongform('audiobook', { script: 'Another book' });
  late.resolve({ body: { text: 'Late' } });
  // The field is free again once the import has ended, so the checks after this can't pass merely
  // by being early.
  await expect.element(script).toBeEnabled();
  expect(field().value).toBe('Another book');
  expect(page.getByRole('dialog').elements()).toHaveLength(0);
});

test('the notice that another book may be meant goes with the document that it is about', async () => {
  const [warn, dismiss] = [vi.spyOn(toast, 'warning'), vi.spyOn(toast, 'dismiss')];
  const other = { text: '# New', title: 'Harbour', author: 'Nora' };
  // The script is empty, so the import goes through without a question, and the difference in
  // title and author is told by a notice instead.
  await show({ title: 'Fog', metadata: { author: 'Ann' } }, { 'POST /audiobook/import': { body: other } });
  await upload();
  await expect.poll(() => field().value).toBe('# New');
  expect(warn).toHaveBeenCalledOnce();
  await script.fill('# Newer');
  await expect.poll(() => draft().script).toBe('# Newer');
  expect(dismiss).not.toHaveBeenCalled();
  replaceLongform('audiobook', {});
  // What toast.warning returned identifies the notice, and exactly that has to be dismissed. There
  // is no poll, so it must happen within the call to replaceLongform.
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(warn.mock.results[0]!.value);
});

test('a cleared story keeps its characters and their voices', async () => {
  await show({});
  const cast = [{ id: 'ida', name: 'Ida', profileId: 'Ida' }];
  const lines = [{ id: '1', character: 'ida', text: 'Hello', profileId: null }];
  // Stories have a draft of their own in the session, so it can be filled while the audiobook page
  // is still open.
  replaceLongform('stories', { title: 'Fog', cast, lines, importText: 'More', projectId: 'fog' });
  location.hash = '/stories';
  await button(tr('stories.clearScript')).click();
  // The button that confirms has the same name as the one that opened the question, so it is
  // looked for inside the dialog.
  await page
    .getByRole('dialog')
    .getByRole('button', { name: tr('stories.clearScript') })
    .click();
  await expect
    .poll(() => longformSession.getState().drafts.stories)
    .toMatchObject({ title: 'Fog', cast, lines: [], importText: '', projectId: null });
});

test('Ctrl+Z doesn’t lead from an imported or opened book into the one before', async () => {
  await show({}, { 'POST /audiobook/import': { body: { text: 'Imported' } } });
  // Types over the old text to give the undo history something to return to, swaps the book, and
  // then presses undo twice. Field and draft must both stay at the new text.
  const typeAndUndo = async (replace: () => unknown, text: string) => {
    await script.click();
    await userEvent.keyboard('{Control>}a{/Control}Typed');
    await replace();
    await expect.poll(() => field().value).toBe(text);
    await expect.element(script).toBeEnabled();
    await script.click();
    await userEvent.keyboard('{Control>}z{/Control}{Control>}z{/Control}');
    expect([field().value, draft().script]).toEqual([text, text]);
  };
  await typeAndUndo(async () => {
    await upload();
    await button(tr('audiobook.import_confirm')).click();
    // While the question fades it could still catch the click into the script that follows.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }, 'Imported');
  await typeAndUndo(() => replaceLongform('audiobook', { script: 'Opened' }), 'Opened');
});

test('neither the cover nor the dismissed warnings of a book are taken for those of the next', async () => {
  // A heading with nothing below it brings up the warnings. Inside this test the name stands for
  // the text and hides the field of the same name.
  const script = '# Empty\n\n# Two\nHello';
  await show({ script }, { 'POST /audiobook/cover': { body: { path: 'red.jpg' } } });
  const cover = page.getByRole('img', { name: tr('audiobook.cover'), exact: true });
  const warning = page.getByText(tr('audiobook.warnings_title'));
  await page.getByText(tr('audiobook.details'), { exact: true }).click();
  await page
    .getByLabelText(tr('audiobook.cover_add'))
    .last()
    .upload(new File(['x'], 'cover.png'));
  await expect.element(cover).toBeInTheDocument();
  await button(tr('audiobook.dismiss')).click();
  await expect.element(warning).not.toBeInTheDocument();
  // Script and file name are the same as before and only the path differs. A page that told books
  // apart by these would keep the old picture and leave the warnings dismissed.
  replaceLongform('audiobook', { script, cover: { path: 'blue.jpg', name: 'cover.png' } });
  await expect.element(warning).toBeVisible();
  await expect.element(cover).not.toBeInTheDocument();
});

test('a book is put aside, and comes back with all that belongs to it', async () => {
  await show({ title: 'Harbour', script: 'Hello', lexicon: [{ word: 'quay', pronunciation: 'key' }] });
  await page.getByRole('tab', { name: tr('projects.title') }).click();
  await button(tr('common.save')).click();
  await expect.element(page.getByText(tr('app.toast_project_saved'))).toBeVisible();
  const { projectId } = draft();
  await button(tr('stories.clearScript')).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: tr('stories.clearScript') })
    .click();
  // What is written now must not be saved over it.
  await expect.poll(() => draft()).toMatchObject({ projectId: null, title: 'Harbour', script: '' });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await button(tr('projects.create')).click();
  // As there is a title to lose, the draft stays untouched until the question is confirmed.
  expect(draft().title).toBe('Harbour');
  await button(tr('common.confirm')).click();
  // toEqual compares the whole draft, so a leftover such as the lexicon would fail here.
  await expect.poll(() => draft()).toEqual(blankLongformDraft());
  const name = page.getByLabelText(tr('stories.projectName'));
  await expect.element(name).toHaveFocus();
  await page.getByRole('button', { name: /^Harbour/ }).click();
  await button(tr('common.confirm')).click();
  await expect.poll(() => draft()).toMatchObject({ projectId, script: 'Hello', lexicon: [{ word: 'quay' }] });
  expect(field().value).toBe('Hello');
  await expect.element(name).toHaveFocus();
  await expect.element(name).toHaveValue('Harbour');
  // Nothing would be lost.
  await button(tr('projects.create')).click();
  await expect.poll(() => draft()).toEqual(blankLongformDraft());
  await expect.element(name).toHaveFocus();
  await page.getByRole('button', { name: /^Harbour/ }).click();
  await button(tr('common.confirm')).click();
  await expect.poll(() => draft().projectId).toBe(projectId);
  // Deleting the saved project that is open cuts the tie to it but leaves the words on the page.
  await button(`${tr('common.delete')} Harbour`).click();
  await button(tr('common.confirm')).click();
  await expect.poll(() => draft().projectId).toBeNull();
  expect(draft().script).toBe('Hello');
});

test('one chapter is heard before the whole book is made, until the words change', async () => {
  const sent: unknown[] = [];
  await show(
    { script: '# One\nHello', voice: 'Ida' },
    {
      'POST /audiobook/plan': { body: { chapters: [{ title: '', char_count: 5 }] } },
      'POST /audiobook/preview': async (request) => {
        sent.push(await request.json());
        return { body: { title: 'Chapter one, first words', output: 'preview.wav' } };
      },
    },
  );
  await button(tr('audiobook.preview_plan')).click();
  // The plan gives the chapter no title, so it goes by its number. That counts from 1, while
  // chapter_index in the request counts from 0.
  await button(tr('audiobook.preview_chapter', { title: tr('stories.chapterN', { n: 1 }) })).click();
  await expect.element(page.getByText('Chapter one, first words')).toBeVisible();
  expect(sent).toMatchObject([{ chapter_index: 0, default_voice: 'Ida', text: '# One\nHello' }]);
  await script.fill('# One\nHello there');
  await expect.element(page.getByText('Chapter one, first words')).not.toBeInTheDocument();
});
