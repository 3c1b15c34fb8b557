/*
 * Drives the batch dubbing page in a browser with made-up answers from the backend, from adding
 * films to retrying, cancelling, exporting and deleting them. `open` installs the answers, shows
 * the page and returns the log of requests, which the tests read to prove what was sent, in what
 * order, and what was not. Tests that change the backend's state midway keep it in a variable that
 * the answers read at each request. The order being put together and the query cache live outside
 * the page and are emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import type { BatchJob } from '#shared/wire/batch.ts';
import { BatchOutcome } from '#page/features/batch/batch-outcome.ts';
import { BatchPage } from '#page/features/batch/batch-page.tsx';
import { batchOrder, emptyOrder } from '#page/features/batch/order/order.ts';
import { tr } from '#page/i18n/index.ts';
import { useNews } from '#page/lib/announce.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { refreshBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

/**
 * A job needs only an id and a status here; `more` comes last and so replaces the defaults, as
 * with the two languages of 'walk'.
 */
const job = (id: string, status: BatchJob['status'], more: Partial<BatchJob> = {}): BatchJob => ({
  id,
  filename: `${id}.mp4`,
  status,
  created_at: 1_798_700_000,
  langs: ['es'],
  ...more,
});
const translators = { active: 'argos', engines: [{ id: 'argos', display_name: 'Argos', installed: true }] };

/**
 * The test's own answers are spread last, so they win over the defaults. The returned log goes on
 * growing as the page makes requests.
 */
async function open(answers: Parameters<typeof answerRequests>[0], width?: number) {
  const requests = answerRequests({
    'GET /engines/translation': { body: translators },
    'GET /batch/jobs': { body: [] },
    ...answers,
  });
  await showStudio({ pages: { '/batch': BatchPage }, ...(width && { width }) });
  return requests;
}
/**
 * With `exact`, a name has to match as a whole, so a button with a longer name that contains it is
 * not taken by mistake.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name });
const row = (name: string) => page.getByRole('listitem', { name });
const film = (name: string) => new File(['film'], name);

beforeEach(() => {
  queryClient.clear();
  // The second argument replaces the whole state instead of merging into it, so nothing of an
  // earlier order survives.
  batchOrder.setState(emptyOrder, true);
});
afterEach(() => vi.unstubAllGlobals());

test('films are handed over one by one, and one that was refused stays for another try', async () => {
  const sent: Record<string, unknown>[] = [];
  await open({
    'POST /batch/enqueue': async (request) => {
      // The file is taken apart from the other fields and reduced to its name, so that a request
      // can be compared as plain data.
      const { video, ...fields } = Object.fromEntries(await request.formData());
      sent.push({ ...fields, video: (video as File).name });
      // The request has been counted already, so the second one, for 'two.MKV', is refused while
      // the first and third succeed.
      return sent.length === 2 ? { status: 507, body: { detail: 'No room left' } } : { body: {} };
    },
  });
  await expect.element(button('Add to queue')).toHaveAccessibleDescription('Add a video first.');
  const chooser = document.querySelector<HTMLInputElement>('main input[type=file]')!;
  // Endings are matched whatever their case, so 'two.MKV' is taken and only 'notes.txt' is turned
  // away. Three videos in one language make the three dubs of the summary.
  await userEvent.upload(chooser, ['one.mp4', 'two.MKV', 'notes.txt', 'three.ts'].map(film));
  await expect.element(page.getByText(/only videos.*notes\.txt/).first()).toBeVisible();
  await expect.element(page.getByText('Videos: 3 · languages: 1 · dubs to make: 3')).toBeVisible();
  // Listening starts before the click, so that the announcement can be read when it comes.
  const { result: news } = await renderHook(useNews);
  await button('Add to queue').click();
  await expect.element(page.getByText('“two.MKV” could not be added: No room left')).toBeVisible();
  // 'three.ts' is among the requests: a refusal in the middle does not stop those after it.
  expect(sent).toEqual(
    ['one.mp4', 'two.MKV', 'three.ts'].map((video) => ({ langs: 'es', preserve_bg: 'true', video })),
  );
  // Films that were accepted leave the order, so another click would send just the refused one and
  // double nothing.
  expect(batchOrder.getState().files.map(({ name }) => name)).toEqual(['two.MKV']);
  await expect.poll(() => news.current.text).toBe('Videos added to the queue: 2');
});

test('who has no model that understands the films is told before a night is lost on them', async () => {
  // Both are read at each request, so changing them and fetching again plays a backend whose state
  // has changed.
  let [status, rough] = [503, true];
  const requests = await open({
    'GET /dictation/readiness?purpose=transcribe': () => ({ status, body: { ready: true, rough } }),
  });
  const notice = page.getByText(tr('transcriptions.missing_model'));
  await expect.poll(() => requests).toContain('GET /dictation/readiness?purpose=transcribe');
  // Without this wait the notice could be absent merely because no answer had come. A failed check
  // must not be taken for a missing model.
  await expect.poll(() => queryClient.getQueryState(queryKeys.accurateReadiness)?.status).toBe('error');
  await expect.element(notice).not.toBeInTheDocument();
  status = 200;
  // Now the answer is ready but rough. That a model can be used is not enough; a rough one brings
  // the notice too.
  await queryClient.refetchQueries({ queryKey: queryKeys.accurateReadiness });
  await expect.element(notice).toBeVisible();
  rough = false;
  await queryClient.refetchQueries({ queryKey: queryKeys.accurateReadiness });
  await expect.element(notice).not.toBeInTheDocument();
});

test('on a phone nothing of the order is cut off, whatever notice stands below it', async () => {
  await open({ 'GET /dictation/readiness?purpose=transcribe': { body: { ready: false } } }, 360);
  await expect.element(page.getByText(tr('transcriptions.missing_model'))).toBeVisible();
  const parts = [...document.querySelectorAll('main aside, main aside *')];
  // A part is cut when it does not let its content overflow visibly and the content is more than a
  // pixel taller than the box. Both heights are rounded to whole pixels, so 121 in 120 passes and
  // 122 does not. Parts at most one pixel wide, as text for screen readers often is, are left out.
  const isCut = (part: Element) =>
    getComputedStyle(part).overflowY !== 'visible' && part.scrollHeight > part.clientHeight + 1 && part.clientWidth > 1;
  expect(parts.filter(isCut)).toEqual([]);
});

test('another try first installs what was missing, and is not made when that fails', async () => {
  const setup_required = { kind: 'argos_packs', source_lang: 'en', target_langs: ['fi'] } as const;
  // Counts the installations so that the first fails and the second succeeds.
  let installs = 0;
  const requests = await open({
    'GET /batch/jobs?status=retryable&limit=100': {
      body: [
        job('walk', 'failed', {
          langs: ['es', 'fi'],
          error: 'en → fi is missing',
          setup_required,
          outputs: { es: 1 },
          started_at: 1,
          finished_at: 2,
        }),
        job('late', 'cancelled', { retry_ready: false }),
      ],
    },
    'POST /engines/translation/argos/packs/install': async (request) => {
      expect(await request.json()).toEqual({ source_lang: 'en', target_langs: ['fi'] });
      return ++installs === 1 ? { status: 502, body: { detail: 'The packs could not be loaded' } } : { body: {} };
    },
    'POST /batch/jobs/walk/retry': { body: {} },
  });
  const actions = () => requests.filter((line) => line.startsWith('POST'));
  await tab('Failed').click();
  // This job has retry_ready false, so its button is disabled and says that something is still
  // loading.
  await expect.element(row('late.mp4').getByRole('button', { name: 'Loading…' })).toBeDisabled();
  // The Spanish dub was made before the job failed and can still be exported. The start and end
  // times of the job must not make it look completed, which the next check covers.
  await expect.element(row('walk.mp4').getByRole('button', { name: 'Export es' })).toBeVisible();
  await expect.element(row('walk.mp4')).not.toHaveTextContent('Completed');
  await row('walk.mp4').getByRole('button', { name: 'Install' }).click();
  await expect.element(page.getByText('The packs could not be loaded')).toBeVisible();
  // One POST, the installation: as it failed, the retry was not sent.
  expect(actions()).toHaveLength(1);
  await row('walk.mp4').getByRole('button', { name: 'Install' }).click();
  await expect.element(tab('Active')).toHaveAttribute('aria-selected', 'true');
  // Leaves out the failed attempt. The packs have to be in place before the retry, so the order of
  // the two requests counts.
  expect(actions().slice(1)).toEqual(['POST /engines/translation/argos/packs/install', 'POST /batch/jobs/walk/retry']);
});

test('a film goes on without a language that nothing translates into', async () => {
  const requests = await open({
    'GET /batch/jobs?status=retryable&limit=100': {
      body: [
        job('tour', 'failed', {
          langs: ['es', 'de'],
          outputs: { es: 1 },
          error: 'English → German: look for packages',
          unreachable_langs: ['de'],
        }),
        job('talk', 'failed', { langs: ['de'], error: 'The same', unreachable_langs: ['de'] }),
      ],
    },
    'POST /batch/jobs/tour/retry': { body: {} },
  });
  await tab('Failed 2').click();
  await expect.element(row('tour.mp4').getByText('Nothing here translates this video into German.')).toBeVisible();
  // Two films lack German, but there is one button: 'talk' was to be dubbed into German alone, and
  // without it no language would be left.
  expect(button('Leave out German').elements()).toHaveLength(1);
  await button('Leave out German').click();
  // Spanish is done already, so without German nothing remains to be made, and the page goes to
  // the completed films rather than the active ones.
  await expect.element(tab('Completed')).toHaveAttribute('aria-selected', 'true');
  expect(requests).toContain('POST /batch/jobs/tour/retry?without=de');
});

test('whoever is on another page hears what became of the films', async () => {
  // The answers filter this list at each request, so giving it a new value moves the films on for
  // the next read.
  let listed = [job('walk', 'running'), job('talk', 'running'), job('late', 'cancelled')];
  answerRequests({
    'GET /batch/jobs?status=active&limit=100': () => ({ body: listed.filter(({ status }) => status === 'running') }),
    'GET /batch/jobs': () => ({ body: listed }),
  });
  await showStudio({ pages: { '/': BatchOutcome, '/batch': BatchPage } });
  // The running films have to be known before the list changes, since the outcome tells of films
  // seen running. 'late' was cancelled from the start and is missing from the counts: one failed,
  // one done.
  await expect.poll(() => queryClient.getQueryData(queryKeys.batchJobs('active'))).toHaveLength(2);
  listed = [job('walk', 'failed', { error: 'No words' }), job('talk', 'done'), job('late', 'cancelled')];
  await refreshBatchJobs();
  await expect.element(page.getByText('Batch dubbing has ended. Failed: 1 · done: 1').first()).toBeVisible();
  await button('Show').click();
  // Since one film failed, the notice leads to the failed ones, and it goes away once followed.
  await expect.element(tab('Failed')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByText('Batch dubbing has ended.')).not.toBeInTheDocument();
});

test('the notice of failed films goes once somebody sees them', async () => {
  let listed = [job('walk', 'running')];
  const failed = () => listed.filter(({ status }) => status === 'failed');
  answerRequests({
    'GET /engines/translation': { body: translators },
    'GET /batch/jobs?status=active&limit=100': () => ({ body: listed.filter(({ status }) => status === 'running') }),
    'GET /batch/jobs?status=retryable&limit=100': () => ({ body: failed() }),
    'GET /batch/jobs': () => ({ body: listed }),
  });
  // Notice and page stand side by side, so the notice can only go because the failed films were
  // looked at, not because the page was changed.
  const Both = () => (
    <>
      <BatchOutcome />
      <BatchPage />
    </>
  );
  await showStudio({ pages: { '/batch': Both } });
  // The film must be seen running first; otherwise its failure would not be news.
  await expect.element(row('walk.mp4')).toBeVisible();
  listed = [job('walk', 'failed', { error: 'No words' })];
  await refreshBatchJobs();
  const notice = page.getByText('Batch dubbing has ended. Failed: 1 · done: 0');
  await expect.element(notice.first()).toBeVisible();
  await tab('Failed').click();
  await expect.element(row('walk.mp4')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

test('a running film can be cancelled, a finished one saved in each language and deleted after a question', async () => {
  // Answers as if the person had closed the save dialog, so no file is needed.
  const saveAudio = vi.fn(() => Promise.resolve({ canceled: true as const }));
  const progress = {
    stage: 'generate',
    current_lang: 'es',
    current_segment: 48,
    total_segments: 126,
    percent: 38,
  } as const;
  const requests = await open({
    'GET /batch/jobs?status=active&limit=100': { body: [job('ferry', 'running', { progress })] },
    'GET /batch/jobs?status=done&limit=100': {
      body: [
        job('talk', 'done', { filename: 'talk.final.mov', outputs: { es: 1 }, started_at: 100, finished_at: 3825 }),
      ],
    },
    'POST /batch/jobs/ferry/cancel': { status: 409, body: { detail: 'It has ended' } },
    'DELETE /batch/jobs/talk': { body: {} },
  });
  await expect.element(row('ferry.mp4')).toHaveTextContent('Generating speech… esLine 48 of 12638%');
  await expect.element(page.getByRole('progressbar', { name: 'Generating speech… es', exact: true })).toBeVisible();
  await button('Cancel').click();
  await expect.element(page.getByText('The dub could not be cancelled: It has ended')).toBeVisible();

  bridgeDouble({ files: { saveAudio } });
  await tab('Completed').click();
  // From 100 to 3825 are 3725 seconds, that is 1 hour, 2 minutes and 5 seconds; the seconds are
  // dropped.
  await expect.element(row('talk.final.mov')).toHaveTextContent('Completed in 1h 2m');
  await button('Export es').click();
  // Only the last ending is removed, so 'talk.final.mov' keeps its inner dot and becomes
  // 'talk.final_es.mp4'.
  expect(saveAudio).toHaveBeenCalledWith({ url: '/api/batch/download/talk/es', suggestedName: 'talk.final_es.mp4' });
  await button('Delete').click();
  // The first click only asks; the request goes out with the second, on the button that confirms.
  expect(requests).not.toContain('DELETE /batch/jobs/talk');
  await button('Delete').click();
  await expect.poll(() => requests).toContain('DELETE /batch/jobs/talk');
});

test('a film whose voice was deleted goes on with another one', async () => {
  const requests = await open({
    'GET /profiles': { body: [{ id: 'm', name: 'Mara', kind: 'clone' }] },
    'GET /batch/jobs?status=retryable&limit=100': {
      body: [job('walk', 'failed', { error: 'This voice is gone. Choose another one', voice_gone: true })],
    },
    'POST /batch/jobs/walk/retry': { body: {} },
  });
  await tab('Failed').click();
  // A job with voice_gone offers a choice of voice in its row. What is chosen there travels with
  // the retry as voice_id.
  await row('walk.mp4').getByRole('button', { name: 'Voice: Default voice' }).click();
  await page.getByRole('option', { name: 'Mara' }).click();
  await row('walk.mp4').getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => requests).toContain('POST /batch/jobs/walk/retry?voice_id=m');
});
