/*
 * Drives the workflows page in a real browser by keyboard, mouse and file chooser, and checks the
 * outcome in the page and in `libraryStore`. `showWith` puts documents into the store, answers the
 * requests and then draws the page, in that order, so the canvas opens on the first document.
 * `shown`, `card` and `wires` read the active document anew at each call, so an index means the
 * step that stands there now. Store and query cache live outside the page and outlast a test,
 * which is why tests that draw the page put in their own documents first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { compileWorkflow } from '#page/features/workflows/document/compile.ts';
import { addWorkflowStep } from '#page/features/workflows/document/edit.ts';
import { libraryStore, setLibrary } from '#page/features/workflows/document/library-store.ts';
import {
  makeCallWorkflow,
  makeProcessingWorkflow,
  makeSpeechWorkflow,
} from '#page/features/workflows/document/make.ts';
import { parseWorkflowLibrary } from '#page/features/workflows/document/parse-library.ts';
import { stepSetupIssue } from '#page/features/workflows/document/setup-issue.ts';
import type { WorkflowDocument, WorkflowLibrary } from '#page/features/workflows/document/workflow.ts';
import { openingViewport } from '#page/features/workflows/canvas/graph/opening-view.ts';
import { WorkflowsPage } from '#page/features/workflows/canvas/workflows-page.tsx';
import { withStore } from '#page/features/workflows/document/artifacts.ts';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { preparedCall } from '#page/lib/calls/prepared-call.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

// The client is shared by the whole module, so answers cached in one test would otherwise be
// served in the next.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

async function show(...documents: WorkflowDocument[]) {
  await showWith({}, ...documents);
}

/**
 * Needs at least one document, since the first becomes the active one. `more` is spread last, so a
 * test can replace the answer for the profiles as well as add others. Waiting for the first card
 * means the canvas is drawn before a test reaches for its elements.
 */
async function showWith(more: Parameters<typeof answerRequests>[0], ...documents: WorkflowDocument[]) {
  setLibrary(() => ({ version: 1, activeId: documents[0]!.id, documents }));
  answerRequests({ 'GET /profiles': { body: [voice('Ida')] }, ...more });
  await showStudio({ pages: { '/workflows': WorkflowsPage } });
  await expect.element(card(0)).toBeVisible();
}
const shown = () => {
  const { documents, activeId } = libraryStore.getState().library;
  return documents.find(({ id }) => id === activeId)!;
};
/**
 * React Flow gives its nodes this test id. The step's id is looked up when `card` is called, so
 * after a deletion the same index can lead to another card.
 */
const card = (index: number) => page.getByTestId(`rf__node-${shown().steps[index]!.id}`);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const details = () => page.getByRole('complementary', { name: tr('workflows.inspector') });
/** "start>speak" for every connection. */
const wires = () =>
  shown().connections.map(({ source, target, sourceHandle = '' }) => {
    const kind = (id: string) => shown().steps.find((step) => step.id === id)?.kind;
    // The handle is written only if there is one: "condition:yes>end", but "audio>transcribe". A
    // connection left behind by a deleted step would read "undefined" at that end and fail the
    // comparison.
    return `${kind(source)}${sourceHandle && `:${sourceHandle}`}>${kind(target)}`;
  });

// Goes from two steps to four and back to three without the mouse. The elements are focused by
// script where a stretch begins; from there on, where the focus goes by itself is part of what is
// tested.
test('by keyboard a step is opened, followed by another, moved and deleted', async () => {
  await show(makeProcessingWorkflow('Talks', ['audio', 'transcribe']));
  (await card(1).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field(tr('workflows.step_name'))).toHaveFocus();

  const add = (kind: 'condition' | 'end') => button(tr('workflows.add_after', { step: tr(`workflows.step_${kind}`) }));
  (await add('condition').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  expect(wires()).toEqual(['audio>transcribe', 'transcribe>condition']);
  // Nothing is focused anew here, so the keys work only if the focus stayed among the add buttons
  // after the first step was added. End goes to the last of them, which adds an end. It is joined
  // to the condition's yes branch because the condition is now the step to add after.
  await userEvent.keyboard('{End}{Enter}');
  expect(wires()).toEqual(['audio>transcribe', 'transcribe>condition', 'condition:yes>end']);
  // The panel's own buttons have nothing to do with the step that is chosen.
  await userEvent.keyboard('{Delete}');
  expect(shown().steps).toHaveLength(4);

  const { x, y } = shown().steps[2]!.position;
  (await card(2).findElement()).focus();
  await userEvent.keyboard('{ArrowRight}{Shift>}{ArrowDown}{/Shift}');
  // An arrow key alone moves the card by 5, and with Shift by four times as much, so right and
  // Shift with down give 5 and 20.
  expect(shown().steps[2]!.position).toEqual({ x: x + 5, y: y + 20 });
  await userEvent.keyboard('{Delete}');
  // Deleting the condition takes both of its connections along, the one from transcribe and the
  // one to the end. The end itself stays, without a connection, and the focus goes to the step
  // before the deleted one.
  expect(wires()).toEqual(['audio>transcribe']);
  await expect.element(card(1)).toHaveFocus();

  // One connection is left by now, so the arrow in its name is enough to find it. Deleting it must
  // leave the steps at both ends alone, hence still three.
  (await page.getByRole('group', { name: /→/ }).findElement()).focus();
  await userEvent.keyboard('{Backspace}');
  expect(wires()).toEqual([]);
  expect(shown().steps).toHaveLength(3);
});

test('a step offers to choose between translators only where one of them is there', async () => {
  const engines = [
    { id: 'argos', display_name: 'Argos', installed: false },
    { id: 'nllb', display_name: 'NLLB', installed: false },
  ];
  // The answer holds the very array that is changed further down, so a repeated request tells of
  // the newly installed engine.
  const table = { 'GET /engines/translation': () => ({ body: { active: null, engines } }) };
  await showWith(table, makeProcessingWorkflow('Talks', ['start', 'translate']));
  (await card(1).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  // Shows that the details are drawn; without this wait, the check for the missing choice would
  // pass on a panel that had not opened yet.
  await expect.element(page.getByText(tr('workflowRun.local_translation'))).toBeVisible();
  const choice = page.getByText(tr('twilioIntegration.engine'), { exact: true });
  await expect.element(choice).not.toBeInTheDocument();
  // No engine is made active, so being installed is enough to bring the choice. The cached answer
  // has to be invalidated, or the page would go on showing the old one.
  engines[1]!.installed = true;
  await queryClient.invalidateQueries();
  await expect.element(choice).toBeVisible();
});

test('by keyboard a step is connected with others that are there, if they fit', async () => {
  const workflow = makeProcessingWorkflow('Talks', ['start', 'translate', 'condition', 'speak', 'normalize', 'end']);
  // Takes out the link from the condition to speak, the third in the chain, so that both branches
  // begin without a next step.
  await show({ ...workflow, connections: workflow.connections.filter((_, index) => index !== 2) });
  const choice = (branch: 'yes' | 'no', next: string) =>
    button(`${tr('workflows.connect_branch', { branch: tr(`common.${branch}`) })}: ${next}`);
  (await card(2).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  // The third round picks another step for a branch that already has one, which must replace the
  // connection and not add a second.
  for (const [branch, step] of [
    ['yes', 'speak'],
    ['no', 'speak'],
    ['no', 'end'],
  ] as const) {
    // The button's name contains the step its branch leads to. For "no" it is the invitation to
    // choose in the second round and "Speak" in the third.
    const before = wires().includes(`condition:${branch}>speak`) ? 'workflows.step_speak' : 'workflows.choose_step';
    (await choice(branch, tr(before)).findElement()).focus();
    await userEvent.keyboard('{Enter}');
    const options = page.getByRole('option');
    // Of the five other steps just two are offered. Start and translate come before the condition,
    // so going back to them would make a loop, and normalize doesn't fit after it. The order is
    // that of the steps.
    await expect.poll(() => options.elements().map(({ textContent }) => textContent)).toEqual(['Speak', 'End']);
    // Typing a name moves to the option that begins with it, and Enter takes it.
    await userEvent.keyboard(`${tr(`workflows.step_${step}`)}{Enter}`);
    await expect.element(choice(branch, tr(`workflows.step_${step}`))).toHaveFocus();
  }
  // Had the last choice been added beside the old one, "condition:no>speak" would still be among
  // the connections at the end.
  expect(wires().slice(-2)).toEqual(['condition:yes>speak', 'condition:no>end']);
});

test('Escape closes the details and gives the focus back to the card', async () => {
  await show(makeSpeechWorkflow('Talks', 'One'));
  (await card(1).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  // Opens the list of languages, so that there are two things Escape could close. The first press
  // must close the list alone, the second the details.
  await button(`${tr('clone.language')}: ${tr('clone.auto')}`).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(details()).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(details()).not.toBeInTheDocument();
  await expect.element(card(1)).toHaveFocus();
});

test('a step is asked for before its scripts go with it', async () => {
  await show(makeSpeechWorkflow('Talks', 'One'));
  (await card(0).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field(tr('workflows.step_name'))).toHaveFocus();
  // Escape comes first because Backspace in the name field would edit the name. Once the details
  // are closed, the card has the focus and the key means deletion.
  await userEvent.keyboard('{Escape}{Backspace}');
  const question = page.getByRole('dialog', { name: tr('workflows.remove_step') });
  await expect.element(question).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(card(0)).toHaveFocus();
  // Escape in the dialog counts as a no: start, speak and end are all still there.
  expect(shown().steps).toHaveLength(3);

  await userEvent.keyboard('{Delete}');
  await question.getByRole('button', { name: tr('common.delete') }).click();
  // With the start gone, its connection to speak goes too and nothing takes its place. Index 0 is
  // now the speak step, so that is where the focus must be.
  await expect.poll(wires).toEqual(['speak>end']);
  await expect.element(card(0)).toHaveFocus();
});

test('in a narrow window a step is added after the one whose details were closed, and the list makes room', async () => {
  await page.viewport(1400, 800);
  // Drawn wide first, so that the list is seen to give way when the window shrinks, and not merely
  // to be missing from the beginning.
  await show(makeSpeechWorkflow('Talks', 'One'));
  const list = page.getByRole('complementary', { name: tr('workflows.library') });
  await expect.element(list.getByRole('button', { name: 'Talks' })).toBeVisible();
  await page.viewport(640, 700);
  await expect.element(list.getByRole('button', { name: 'Talks' })).not.toBeInTheDocument();
  await card(0).click();
  await expect.element(details()).toBeVisible();
  // At this width the details cover the canvas, so the card can't be seen until they are closed.
  await expect.element(card(0)).not.toBeVisible();
  await button(tr('common.close')).click();
  await expect.element(card(0)).toHaveFocus();
  await button(tr('workflows.add_after', { step: tr('workflows.step_translate') })).click();
  // The new step goes in between: "start>speak" becomes "start>translate" and "translate>speak".
  // Sorted, because the order in which connections are stored doesn't matter here.
  expect(wires().toSorted()).toEqual(['speak>end', 'start>translate', 'translate>speak']);
});

test('a long name gives way to what is told of its workflow', async () => {
  // Twelve repetitions make 72 characters, too long for a bar that also has to hold the saved note
  // and the button naming the step without a voice.
  await show(makeSpeechWorkflow('Talks '.repeat(12), 'One'));
  await page.viewport(1000, 700);
  const saved = await page.getByText(tr('workflows.saved'), { exact: true }).findElement();
  const lack = await button(tr('workflows.run_blocked', { step: tr('workflows.step_speak') })).findElement();
  const [told, next] = [saved, lack].map((element) => element.getBoundingClientRect());
  // Both checks are needed: a note squeezed to nothing would overlap no neighbour, and a note of
  // full width could still lie beneath the button.
  expect(told!.width).toBeGreaterThan(0);
  expect(told!.right).toBeLessThanOrEqual(next!.left);
});

test('a card that is dragged is stored once, where it was left', async () => {
  await show(makeSpeechWorkflow('Talks', 'One'));
  const before = shown().steps[1]!.position;
  const stored = vi.fn();
  const unsubscribe = libraryStore.subscribe(stored);
  // Two pixels are too few for a drag, so this counts as a click: nothing is stored and the
  // details open. They are closed again so that the second drag can show that it doesn't open
  // them.
  await dragBy(card(1).element(), [2, 0]);
  expect(stored).not.toHaveBeenCalled();
  await expect.element(details()).toBeVisible();
  await button(tr('common.close')).click();
  await dragBy(card(1).element(), [10, 10], [30, 40], [50, 60]);
  unsubscribe();
  expect(stored).toHaveBeenCalledOnce();
  // The drag begins at the first move that goes far enough, so distance counts from there: from
  // (10, 10) to (50, 60) is 40 and 50. The three moves change the store once, on release.
  expect(shown().steps[1]!.position).toEqual({ x: before.x + 40, y: before.y + 50 });
  await expect.element(details()).not.toBeInTheDocument();
});

/**
 * Points are offsets from where the mouse went down, not from one another. The grip is near the
 * top of the element, halfway across. The click at the end is what a browser sends after a
 * release, and the page has to tell it from a real one.
 */
async function dragBy(element: Element, ...path: [x: number, y: number][]) {
  const box = element.getBoundingClientRect();
  const from = { clientX: box.x + box.width / 2, clientY: box.y + 10 };
  const fire = (type: string, target: EventTarget, [x, y] = [0, 0]) =>
    target.dispatchEvent(
      new MouseEvent(type, {
        bubbles: true,
        cancelable: true,
        view: window,
        clientX: from.clientX + x!,
        clientY: from.clientY + y!,
      }),
    );
  fire('mousedown', element);
  for (const point of path) {
    // Once the button is down, d3-drag, which React Flow builds on, listens for moves on the
    // window and not on the card. The frame in between lets the page deal with one move before the
    // next arrives.
    fire('mousemove', window, point);
    await new Promise(requestAnimationFrame);
  }
  fire('mouseup', element, path.at(-1));
  fire('click', element, path.at(-1));
}

test('a workflow begins from a template, says what it lacks, and is set up there', async () => {
  await show(makeSpeechWorkflow('Talks', 'One'));
  await button(tr('workflows.from_template')).click();
  await button(tr('workflowRun.recipe')).click();
  expect(shown()).toMatchObject({ name: tr('workflowRun.recipe') });
  await expect.element(field(tr('workflowRun.scripts'))).toHaveValue(tr('workflowRun.sample'));
  await expect.element(button(tr('workflowRun.run'))).toBeDisabled();

  // The button that says what is missing also opens the details of that step, where the voice is
  // then picked.
  await button(tr('workflows.run_blocked', { step: tr('workflows.step_speak') })).click();
  await button(`${tr('convert.target_voice')}: ${tr('convert.pick_voice')}`).click();
  await page.getByRole('option', { name: 'Ida' }).click();
  const speed = page.getByRole('spinbutton', { name: tr('clone.speed') });
  await speed.fill('0.2');
  // 0.2 is below the slowest speed and is stored as 0.5, while 0.85 further down is within the
  // range and stays as typed.
  expect(shown().steps[1]).toMatchObject({ voiceId: 'Ida', speed: 0.5 });
  await speed.fill('0.85');
  await expect.element(card(1)).toHaveTextContent('Ida');
  expect(shown().steps[1]!.speed).toBe(0.85);
  await expect.element(button(tr('workflowRun.run'))).toBeEnabled();
});

test('a workflow has one beginning: no second one is offered, and one that is there is named', async () => {
  const talks = makeSpeechWorkflow('Talks', 'One');
  // Now there are two beginnings, the start with its script and an audio step without recordings.
  const two = addWorkflowStep(talks, 'audio');
  await show(two);
  const reason = tr('workflowRun.one_beginning', { step: tr('workflows.step_audio') });
  await button(reason).click();
  await expect.element(button(tr('workflowRun.run'))).toBeDisabled();
  // The reason led to the audio step, so that is the one removed. It has no recordings to lose and
  // goes without a question.
  await button(tr('workflows.remove_step')).click();
  await expect.element(button(reason)).not.toBeInTheDocument();
  await expect.element(button(tr('workflows.add_kind', { step: tr('workflows.step_start') }))).toBeDisabled();
});

/** At once, so that the next thing happens while the files are still being read. */
function choose(label: string, ...contents: [name: string, text: string][]) {
  // A FileList can't be constructed, but a DataTransfer provides one. Setting it on the input
  // fires no event, so the change is sent by hand, and it must bubble to reach React's listener at
  // the root.
  const chosen = new DataTransfer();
  for (const [name, text] of contents) chosen.items.add(new File([text], name));
  const chooser = page.getByLabelText(label, { exact: true }).first().element() as HTMLInputElement;
  chooser.files = chosen.files;
  chooser.dispatchEvent(new Event('change', { bubbles: true }));
}

test('recordings that don’t fit are named, and hold no other back; none is left behind by an import that nobody waits for', async () => {
  await show(makeProcessingWorkflow('Talks', ['audio', 'transcribe', 'end']));
  const stored = () => withStore('readonly', (store) => store.count());
  // Other tests may have left recordings in the same database, so the count is compared with what
  // was there before.
  const before = await stored();
  const add = tr('workflowRun.add_audio');
  const names = () => shown().steps[0]!.media?.map(({ name }) => name);
  await card(0).click();
  // The empty file lies in the middle, which shows that the one after it is still taken.
  choose(add, ['a.wav', 'a'], ['empty.wav', ''], ['b.wav', 'b']);
  const alert = page.getByRole('alert');
  await expect.element(alert).toHaveTextContent(tr('workflowRun.left_out', { files: 'empty.wav' }));
  await expect.element(alert).toHaveTextContent(tr('workflowRun.invalid_media'));
  expect(names()).toEqual(['a.wav', 'b.wav']);

  choose(add, ['c.wav', 'c'], ['d.wav', 'd']);
  // Clicked by script at once, while c and d are still being read; their import then has no panel
  // waiting for it.
  (button(tr('common.close')).element() as HTMLElement).click();
  await card(0).click();
  choose(add, ['e.wav', 'e']);
  await expect.poll(names).toEqual(['a.wav', 'b.wav', 'e.wav']);
  // Three more than before are a, b and e. If c or d had been stored and then dropped from the
  // step, the count would be higher though the names look right.
  await expect.poll(stored).toBe(before + 3);
});

test.for([
  ['audio', 'transcribe', 'workflowRun.add_audio', 'a.wav'],
  ['start', 'translate', 'workflowRun.import', 'a.txt'],
] as const)('a run can go on after a restart, however long the names of its files are: %s', async (row) => {
  const [entry, next, add, file] = row;
  await show(makeProcessingWorkflow('Talks', [entry, next, 'end']));
  await card(0).click();
  // The name is over 200 characters long before the extension is reached.
  choose(tr(add), ['x'.repeat(200) + file, 'Hello']);
  await expect.poll(() => stepSetupIssue(shown().steps[0]!)).toBeUndefined();
  // Goes through text and back, as after a restart. If reading it back shortened or refused the
  // long name, the compiled scripts would differ from those of the library in memory.
  const restarted = parseWorkflowLibrary(JSON.stringify(libraryStore.getState().library), '')!;
  expect(compileWorkflow(restarted.documents[0]!).scripts).toEqual(compileWorkflow(shown()).scripts);
});

test('a workflow with a call needs no other setup, and leads to the page where calls are made', async () => {
  const workflow = makeCallWorkflow('Book a table', 'Ask for two seats.');
  setLibrary(() => ({ version: 1, activeId: workflow.id, documents: [workflow] }));
  answerRequests({ 'GET /profiles': { body: [] } });
  // The page at /calls shows nothing but the prepared brief, so seeing the text proves both that
  // the call was handed over and that the page changed. No voice is on offer, since a call needs
  // none here.
  await showStudio({ pages: { '/workflows': WorkflowsPage, '/calls': () => preparedCall()?.brief } });
  await card(0).click();
  await button(tr('common.close')).click();
  await expect.element(page.getByText(tr('workflows.needs_setup'))).not.toBeInTheDocument();
  await button(tr('workflows.prepare_call')).click();
  await expect.element(page.getByText('Ask for two seats.')).toBeVisible();
});

test('what the last window still had to delete is deleted when the workflows are opened', async () => {
  const workflow = makeSpeechWorkflow('Talks', 'One');
  const library: WorkflowLibrary = {
    version: 1,
    activeId: workflow.id,
    documents: [workflow],
    cleanup: [{ media: ['gone'], runs: [] }],
  };
  libraryStore.setState({ library });
  answerRequests({ 'GET /profiles': { body: [] } });
  await showStudio({ pages: { '/workflows': WorkflowsPage } });
  // The entry must go although this test stored nothing under its id; a recording that is already
  // gone can't keep it on the list.
  await expect.poll(() => libraryStore.getState().library.cleanup).toEqual([]);
});

test('scripts that take long to read don’t land in the step that was chosen meanwhile', async () => {
  const other = makeSpeechWorkflow('Other', 'Kept');
  await show(makeSpeechWorkflow('Talks', 'One'), other);
  // Keeps the answer for the PDF back until the other workflow has been opened and its first step
  // chosen.
  const slow = Promise.withResolvers<{ body: { text: string } }>();
  answerRequests({ 'POST /audiobook/import': () => slow.promise, 'GET /profiles': { body: [] } });
  await card(0).click();
  choose(tr('workflowRun.import'), ['talk.pdf', '%PDF']);
  await button('Other').click();
  await card(0).click();
  slow.resolve({ body: { text: 'Read at last' } });
  choose(tr('workflowRun.import'), ['late.news.txt', 'News']);
  // Text files are read in the page: the content is "News" and not what the import request
  // answers. Just the last extension is cut off, so "late.news.txt" becomes "late.news".
  await expect.poll(() => shown().steps[0]!.scripts).toEqual([{ name: 'late.news', text: 'News' }]);
  // The late text is dropped altogether: it doesn't reach the step it was meant for either.
  expect(libraryStore.getState().library.documents[0]!.steps[0]!.scripts).toBeUndefined();
  await details()
    .getByRole('button', { name: tr('common.delete') })
    .click();
  // Importing a file left the typed text in place, and it comes back once the file is removed.
  await expect.element(field(tr('workflowRun.scripts'))).toHaveValue('Kept');
});

test('a workflow runs though the disk is slow, and meanwhile nothing of it can be changed', async () => {
  const workflow = makeSpeechWorkflow('Talks', 'One');
  workflow.steps[1]!.voiceId = 'Ida';
  await show(workflow);
  // The page has already asked for its data; without clearing, those cached answers could be used
  // in place of the new ones.
  queryClient.clear();
  answerRequests({
    'GET /profiles': { body: [voice('Ida')] },
    'GET /engines': { body: { tts: { active: 'a', active_model: null, backends: [{ id: 'a', available: true }] } } },
    'POST /generate': ({ signal }) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error))),
  });
  await button(tr('workflowRun.run')).click();
  const runner = page.getByRole('complementary', { name: tr('dub.export') });
  const run = runner.getByRole('button', { name: tr('workflowRun.run') });
  await expect.element(run).toBeEnabled();
  // A disk that failed blocks the run, a slow one doesn't. The state is a bare word or null, so it
  // is replaced whole and not merged.
  saveTroubleStore.setState('failed', true);
  await expect.element(run).toBeDisabled();
  saveTroubleStore.setState('slow', true);
  await run.click();
  await expect.element(field(tr('workflows.name_label'))).toBeDisabled();
  await expect.element(button(tr('workflows.from_template'))).toBeDisabled();
  // Tries the ways of changing a step that don't go through a disabled control: moving and
  // deleting by key, then dragging.
  (await card(1).findElement()).focus();
  await userEvent.keyboard('{ArrowRight}{Delete}');
  await dragBy(card(0).element(), [10, 10], [30, 40]);
  expect(shown().steps).toEqual(workflow.steps);
  await runner.getByRole('button', { name: tr('common.cancel') }).click();
  await expect.element(field(tr('workflows.name_label'))).toBeEnabled();
  // The store outlasts this test, and trouble left in it would carry over to the next.
  saveTroubleStore.setState(null, true);
});

test('a workflow opens with all steps in view, none larger than life, and a short one at the top', () => {
  // Wide enough to fit at full size: (1000 - 750) / 2 - 40 = 85 centres it, and 80 - 40 puts its
  // top 40 below the edge of the window.
  expect(openingViewport({ x: 40, y: 80, width: 750, height: 72 }, 1000, 800)).toEqual({ x: 85, y: -40, zoom: 1 });
  const wide = openingViewport({ x: 0, y: 0, width: 1800, height: 72 }, 1000, 800);
  // With 50 kept free on both sides, 900 / 1800 gives a zoom of 0.5, and the left edge lands at
  // 50.
  expect(wide).toMatchObject({ x: 50, zoom: 0.5 });
  const far = openingViewport({ x: 0, y: 4000, width: 200, height: 4000 }, 1000, 800);
  // 800 / 4000 is 0.2, so any larger zoom would cut off the bottom. The tiny addition allows for
  // rounding.
  expect(far.zoom).toBeLessThan(0.2 + 1e-9);
  expect(far.y + 4000 * far.zoom).toBeLessThanOrEqual(40);
});
