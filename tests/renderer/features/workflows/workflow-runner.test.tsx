/*
 * Tests the runner by itself, with its requests answered and its runs kept in the browser's
 * database. A test that begins with an earlier run compiles the document, turns it into a run with
 * `prepareRun`, sets the state of its items and writes it before `show`, because the runner finds
 * it there when it opens. What is then asked of `/generate` is gathered in `spoken`, which tells
 * new speech from kept speech.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { compileWorkflow } from '#page/features/workflows/document/compile.ts';
import { makeProcessingWorkflow, makeSpeechWorkflow } from '#page/features/workflows/document/make.ts';
import type { WorkflowDocument } from '#page/features/workflows/document/workflow.ts';
import { prepareRun } from '#page/features/workflows/run/prepare-run.ts';
import { readWorkflowRun, writeWorkflowRun } from '#page/features/workflows/run/run-store.ts';
import { WorkflowRunner } from '#page/features/workflows/run/workflow-runner.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { endWork } from '#page/lib/backend/activities.ts';
import { answerLeaving, mayLeave } from '#page/lib/pages/leaving-question.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => {
  queryClient.clear();
  vi.unstubAllGlobals();
});

const engines = {
  tts: { active: 'a', active_model: null, backends: [{ id: 'a', available: true }] },
  llm: { active: 'off', backends: [] },
};
/** As the runner names those that speak to the compiler. */
const SIGNED = '[["tts","a",null]]';

/** Longer than the panel is wide. */
const LONG = 'One '.repeat(40).trim();

/**
 * The line of dashes parts the text into two scripts, and so the run into two items. The voice is
 * set because a speak step without one can't run. Each call makes a new document, so tests may
 * change theirs freely.
 */
function makeDocument(): WorkflowDocument {
  const document = makeSpeechWorkflow('Talks', `${LONG}\n---\nTwo`);
  document.steps[1]!.voiceId = 'mara';
  return document;
}

async function show(document: WorkflowDocument, storageReady = true) {
  const onBusy = vi.fn();
  const Page = () => (
    <WorkflowRunner document={document} storageReady={storageReady} onClose={() => undefined} onBusy={onBusy} />
  );
  const { unmount } = await showStudio({ pages: { '/workflows': Page } });
  return { onBusy, unmount };
}
const button = (name: string) => page.getByRole('button', { name, exact: true });
const rows = () => page.getByRole('listitem');

test('what the last window left unfinished shows as cancelled, and goes on from there', async () => {
  const spoken: string[] = [];
  answerRequests({
    'GET /engines': { body: engines },
    'POST /generate': async (request) => {
      spoken.push((await request.formData()).get('text') as string);
      return { body: new Blob(['RIFF and the rest']) };
    },
  });
  const document = makeDocument();
  const run = prepareRun(compileWorkflow(document, SIGNED), null);
  const [one, two] = run.items;
  const speak = document.steps[1]!.id;
  // The first item is finished and has its audio; the second still says it is running, as it would
  // if the window had closed in the middle of it.
  Object.assign(one!, { state: 'done', audio: { [speak]: new Blob(['RIFF']) }, outputStep: speak });
  Object.assign(two!, { state: 'running', stepId: speak });
  await writeWorkflowRun(document.id, run);

  const { onBusy } = await show(document);
  await expect.element(rows().nth(1)).toHaveTextContent(tr('batch.status_cancelled'));
  await expect.element(button(tr('workflowRun.restart'))).toBeEnabled();
  const endOf = (element: Element) => element.getBoundingClientRect().right;
  const first = rows().nth(0);
  // The first row has the long name, which must be cut short rather than push the state out of the
  // row.
  expect(endOf(first.getByText(tr('batch.status_done')).element())).toBeLessThanOrEqual(endOf(first.element()));
  (await button(tr('common.retry')).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(tr('workflowRun.progress', { done: 2, total: 2 }))).toBeVisible();
  // The first item's kept audio counts towards the two that are done, so just the second is
  // spoken.
  expect(spoken).toEqual(['Two']);
  // Busy is reported once at the start and once at the end, not for every item, and not for merely
  // opening an unfinished run.
  expect(onBusy.mock.calls).toEqual([[true], [false]]);
  // Nothing is left to retry, so the focus moves on to the button for starting over instead of
  // being lost.
  await expect.element(button(tr('workflowRun.restart'))).toHaveFocus();
});

test('what a new run would delete is shown, and asked about first', async () => {
  const spoken: unknown[] = [];
  answerRequests({
    'GET /engines': { body: engines },
    'POST /generate': async (request) => {
      spoken.push((await request.formData()).get('text'));
      return { body: new Blob(['RIFF and the rest']) };
    },
  });
  const document = makeDocument();
  const run = prepareRun(compileWorkflow(document, SIGNED), null);
  const speak = document.steps[1]!.id;
  for (const item of run.items)
    Object.assign(item, { state: 'done', audio: { [speak]: new Blob(['RIFF']) }, outputStep: speak });
  await writeWorkflowRun(document.id, run);
  // Changed after the run was written: "Two" still matches its result, "Three" has none yet, and
  // the result for the long text belongs to no script any more. That gives one of two done and one
  // left over.
  document.steps[0]!.text = 'Three\n---\nTwo';
  await show(document);
  await expect.element(page.getByText(tr('workflowRun.progress', { done: 1, total: 2 }))).toBeVisible();
  await expect.element(page.getByText(tr('workflowRun.left_over'))).toBeVisible();
  await button(tr('common.resume')).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Delete 1 finished result?');
  await button(tr('common.cancel')).click();
  // Cancelling changes nothing: no speech was asked for, and there are still three rows, two for
  // the scripts and one for the result left over.
  expect([spoken, rows().elements().length]).toEqual([[], 3]);
  await button(tr('common.resume')).click();
  await button(tr('workflowRun.delete_and_run')).click();
  await expect.element(page.getByText(tr('workflowRun.progress', { done: 2, total: 2 }))).toBeVisible();
  // After the yes, "Three" is spoken, the result for "Two" is kept and the row left over is gone.
  expect([spoken, rows().elements().length]).toEqual([['Three'], 2]);
});

test('speech that the disk has no room for is there for the next try', async () => {
  const spoken: unknown[] = [];
  // Makes every write to the database throw. The runner tells an error worded like this one as a
  // full disk.
  const fillDisk = () =>
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('Connection is closing because of: IO error: x.log', 'UnknownError');
    });
  answerRequests({
    'GET /engines': { body: engines },
    'POST /generate': async (request) => {
      // `push` returns the new length, so the disk fills up at the first request. By then the run
      // has begun, and it is the finished speech that can't be stored.
      if (spoken.push((await request.formData()).get('text')) === 1) fillDisk();
      return { body: new Blob(['RIFF and the rest']) };
    },
  });
  await show(makeDocument());
  await button(tr('workflowRun.run')).click();
  await expect.element(button(tr('common.retry'))).toBeEnabled();
  expect(page.getByText(tr('tts_errors.disk_full')).elements()).toHaveLength(1);
  vi.restoreAllMocks();
  await button(tr('common.retry')).click();
  await expect.element(page.getByText(tr('workflowRun.progress', { done: 2, total: 2 }))).toBeVisible();
  // The long text appears once: its speech was held on to after the failed write, and the retry
  // stores it without having it made again.
  expect(spoken).toEqual([LONG, 'Two']);
});

test.each(['leaving the page', 'quitting'])('%s ends the run as cancelled', async (way) => {
  answerRequests({ 'GET /engines': { body: engines }, 'POST /generate': () => new Promise(() => {}) });
  // Read after `answerRequests`, so that the wrapper goes on using those answers. It adds the
  // rejection a browser's fetch gives on abort; without it, a request that gets no answer would
  // keep the run from ending.
  const real = globalThis.fetch;
  vi.stubGlobal('fetch', (input: RequestInfo, init?: RequestInit) => {
    const aborted = new Promise<never>((_, reject) =>
      init?.signal?.addEventListener('abort', () => reject(new DOMException('', 'AbortError'))),
    );
    return Promise.race([real(input, init), aborted]);
  });
  const document = makeDocument();
  const { unmount } = await show(document);
  await button(tr('workflowRun.run')).click();
  await expect.element(rows().nth(0)).toHaveTextContent(tr('workflows.step_speak'));
  await expect.element(button(tr('common.close'))).toBeDisabled();
  const state = async () => (await readWorkflowRun(document.id))?.items[0]?.state;
  if (way === 'quitting') {
    // No polling here: once `endWork` resolves, the cancelled state must already be stored,
    // because the window may close right after.
    await endWork();
    expect(await state()).toBe('cancelled');
  } else {
    // The question is put first and then answered, since the promise stays open until the answer.
    // After a no the run goes on, and it is the unmounting that cancels it. Nothing waits for that
    // write, hence the polling.
    const left = mayLeave();
    answerLeaving(false);
    expect(await left).toBe(false);
    await unmount();
    await expect.poll(state).toBe('cancelled');
  }
});

test('says why a workflow can’t run, and doesn’t run while its storage is being cleared', async () => {
  answerRequests({ 'GET /engines': { body: engines } });
  const document = makeDocument();
  // Without connections the start leads nowhere, which is told as a fault of the graph and not of
  // a single step.
  const { unmount } = await show({ ...document, connections: [] });
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('workflowRun.invalid_graph'));
  await expect.element(button(tr('workflowRun.run'))).toBeDisabled();
  await unmount();
  const cleared = await show(document, false);
  await expect.element(button(tr('workflowRun.run'))).toBeDisabled();
  await cleared.unmount();
  queryClient.clear();
  // The document is the same as before, but the list of profiles is now answered and lacks its
  // voice. The cache is cleared first, so that no earlier answer is used.
  answerRequests({ 'GET /engines': { body: engines }, 'GET /profiles': { body: [] } });
  await show(document);
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('workflowRun.invalid_voice'));
  await expect.element(button(tr('workflowRun.run'))).toBeDisabled();
});

test('a workflow that writes down speech tells when that gives only a draft', async () => {
  const answers = {
    'GET /engines': { body: engines },
    'GET /dictation/readiness': { body: { ready: true, rough: true } },
  };
  answerRequests(answers);
  await show(makeProcessingWorkflow('Talks', ['audio', 'transcribe', 'end']));
  await expect.element(page.getByText(tr('transcriptions.rough_draft'))).toBeVisible();
});

test('what a failed item has so far is not saved under the name of its result', async () => {
  answerRequests({ 'GET /engines': { body: engines } });
  const saveData = vi.fn(() => Promise.resolve({ canceled: true as const }));
  // The first save fails as if the folder were gone, and later ones are cancelled by the user. So
  // the message must appear once and be taken away by the next try, even though that saves
  // nothing.
  saveData.mockRejectedValueOnce(new Error('ENOENT: no such file or directory'));
  bridgeDouble({ files: { saveData } });
  const document = makeDocument();
  const run = prepareRun(compileWorkflow(document, SIGNED), null);
  const speak = document.steps[1]!.id;
  // Both items have the same audio from the same step and differ in their state alone, so the
  // state must be what makes the names differ.
  const made = { audio: { [speak]: new Blob(['RIFF']) }, outputStep: speak };
  Object.assign(run.items[0]!, made, { state: 'done' });
  Object.assign(run.items[1]!, made, { state: 'failed' });
  await writeWorkflowRun(document.id, run);
  await show(document);
  const save = (row: number) =>
    rows()
      .nth(row)
      .getByRole('button', { name: tr('dub.export') })
      .click();
  const refusal = page.getByText(tr('clone.save_folder_gone'));
  await save(0);
  await expect.element(refusal).toBeVisible();
  await save(1);
  await expect.element(refusal).not.toBeInTheDocument();
  // A finished item is saved under the workflow's name, its number and the script's name. The
  // failed one has the step's name "Speak" in between, which marks its audio as something made on
  // the way.
  await expect
    .poll(() => saveData.mock.calls)
    .toMatchObject([[{ suggestedName: 'Talks-01-1.wav' }], [{ suggestedName: 'Talks-02-Speak-2.wav' }]]);
});
