/*
 * Runs the rows of the model list in a browser against a small backend kept in module variables.
 * The routes in `showRows` read `model`, `jobs`, `loaded`, `hasAccess` and `freeGb` at each
 * request, so a test can change them midway and the page sees it when it next asks. Cancelling,
 * deleting and unloading write to the same variables. `changes()` lists the requests other than
 * GET in their order, which shows what was done to a model and what was not.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { ModelLine } from '#page/features/models/rows/model-line.tsx';
import { useModelOps } from '#page/features/models/rows/use-model-ops.tsx';
import { MODEL_LICENCE_REQUIRED_EVENT } from '#page/lib/models/model-licence.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { ModelInstallSync } from '#page/lib/models/install-jobs.ts';
import type { BackendStage } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import type { CatalogueModel, LoadedModel } from '#shared/wire/models.ts';
import type { ModelInstallJob } from '#page/lib/models/install-view.ts';

/**
 * The plus sign tests the escaping of the path: it has to arrive as `%2B`, while the slash stays a
 * slash.
 */
const REPO = 'ondrelle/voice+one';

let model: CatalogueModel;
let jobs: ModelInstallJob[];
let loaded: LoadedModel[];
/**
 * What a request to install does. Tests replace it to have the installation refused or to let its
 * job fail.
 */
let install: () => Answer;
let hasAccess: boolean;
let freeGb: number;

beforeEach(() => {
  queryClient.clear();
  // A new object for each test, because some tests set `installed` on it directly.
  model = { repo_id: REPO, label: 'Voice', role: 'tts', size_gb: 1.5 };
  jobs = [];
  loaded = [];
  hasAccess = false;
  freeGb = 100;
  install = () => {
    // 1 of 4 bytes, which the row shows as 25%.
    jobs = [{ repo_id: REPO, state: 'downloading', bytes_done: 1, total_bytes: 4 }];
    return { body: {} };
  };
});
afterEach(() => vi.unstubAllGlobals());

/**
 * The rows share one set of operations. Its confirmation dialog has to be rendered beside them, or
 * nothing could be confirmed.
 */
function Rows() {
  const ops = useModelOps();
  const { data } = useModelCatalogue();
  return (
    <>
      {data?.models.map((one) => (
        <ModelLine key={one.repo_id} model={one} ops={ops} />
      ))}
      {ops.confirmDialog}
    </>
  );
}

async function showRows() {
  const made = answerRequests({
    'GET /models': () => ({ body: { models: [model], disk_free_gb: freeGb } }),
    'GET /models/install/status': () => ({ body: { jobs } }),
    'GET /model/loaded': () => ({ body: { models: loaded } }),
    'GET /models/access/status': () => ({ body: { ready: hasAccess } }),
    'POST /models/install': () => install(),
    'POST /models/install/cancel': () => {
      jobs = [{ repo_id: REPO, state: 'cancelled' }];
      // A cancelled download leaves a part behind. 1024 ** 2 bytes read as 1.0 MB in the row, and
      // the incomplete model is offered for repair.
      model = { ...model, incomplete: true, size_on_disk_bytes: 1024 ** 2 };
      return { body: {} };
    },
    'DELETE /models/ondrelle/voice%2Bone': () => {
      model = { ...model, installed: false };
      return { body: {} };
    },
    'POST /model/unload/tts': () => {
      loaded = [];
      return { body: {} };
    },
    'POST /model/unload/asr': { body: { success: false } },
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <ModelInstallSync />
        <Rows />
        <Toaster />
      </KitProvider>
    </QueryClientProvider>,
  );
  const row = page.getByRole('group', { name: 'Voice' });
  await expect.element(row).toBeVisible();
  return { row, made, changes: () => made.filter((line) => !line.startsWith('GET')) };
}

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * The button in the dialog has the same name as the one in the row, so it is looked up inside the
 * dialog. Waiting until the dialog has gone keeps a later `press` from meeting both.
 */
async function confirm(name: string) {
  const dialog = page.getByRole('dialog', { name: `${name} model` });
  await dialog.getByRole('button', { name, exact: true }).click();
  await expect.element(dialog).not.toBeInTheDocument();
}

test('a download shows how far it is; when it is cancelled, the row offers to go on with what has arrived', async () => {
  const { row } = await showRows();
  const button = (name: string) => row.getByRole('button', { name });
  await press('Download');
  await expect.element(row).toHaveTextContent('Downloading: 25%');
  // The pressed button gives way to another, and the focus has to move along so that the keyboard
  // user is not lost. Enter is sent only once the button is enabled, since a disabled one would
  // ignore it.
  await expect.element(button('Cancel')).toHaveFocus();
  await expect.element(button('Cancel')).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  await expect.element(row).toHaveTextContent('1.0 MB');
  await expect.element(button('Repair')).toBeEnabled();
  await expect.element(button('Repair')).toHaveFocus();
});

test('no download runs on while the backend is away', async () => {
  const host = bridgeDouble();
  jobs = [{ repo_id: REPO, state: 'downloading', bytes_done: 1, total_bytes: 4 }];
  const stage = (next: BackendStage) => host.push('backend:status', { stage: next, port: 3900, logTail: [] });
  // Not awaited yet, so that the stage can be pushed while the rows are still coming up. The push
  // waits for a subscriber, so that somebody hears it.
  const shown = showRows();
  await expect.poll(() => host.subscribers('backend:status')).toBeGreaterThan(0);
  stage('ready');
  const { row } = await shown;
  await expect.element(row).toHaveTextContent('Downloading: 25%');
  // `jobs` still says `downloading`; the stage alone has to take the progress off the row.
  stage('crashed');
  await expect.element(row).not.toHaveTextContent('Downloading');
  stage('ready');
});

test('a model whose new installation is refused after its removal is no longer called installed', async () => {
  model.installed = true;
  // The checkpoint is the model of the row, so it has to leave memory before its files are
  // deleted.
  loaded = [{ id: 'tts', name: 'Voice', checkpoint: REPO, unloadable: true }];
  install = () => ({ status: 409, body: { detail: 'Not now' } });
  const { row, changes } = await showRows();
  await expect.element(row).toHaveTextContent('Installed');
  await press('Reinstall');
  await confirm('Reinstall');
  await expect.element(page.getByText('Not now').first()).toBeVisible();
  await expect.element(row.getByRole('button', { name: 'Download' })).toBeEnabled();
  await expect.element(row).not.toHaveTextContent('Installed');
  // The removal has already happened when the installation is refused with 409. The row must
  // therefore follow the backend and offer a download, not fall back to what it showed before.
  expect(changes()).toEqual(['POST /model/unload/tts', 'DELETE /models/ondrelle/voice%2Bone', 'POST /models/install']);
});

test('a model that could not be installed anew is not removed for it', async () => {
  const terms = { repo_id: 'a/b', required: true, accepted: false, fingerprint: 'x' };
  model = { ...model, installed: true, license_dependencies: [terms] };
  const { changes } = await showRows();
  // Goes through the whole confirmation and expects the given reason. The text may stand in
  // several places, so the first match is enough.
  const refused = async (reason: string) => {
    await press('Reinstall');
    await confirm('Reinstall');
    await expect.element(page.getByText(reason).first()).toBeVisible();
  };
  // First obstacle: terms of a dependency that are not accepted. They are asked for by an event on
  // the window, not by a message in the row.
  const asked = vi.fn();
  window.addEventListener(MODEL_LICENCE_REQUIRED_EVENT, asked, { once: true });
  await press('Reinstall');
  await confirm('Reinstall');
  await expect.poll(() => asked.mock.calls.length).toBe(1);
  // Second obstacle: 40 GB are needed and 12 are free. Nothing tells the page about the change, so
  // it has to fetch the catalogue again before it decides.
  model = { ...model, license_dependencies: [], size_gb: 40 };
  freeGb = 12;
  await refused('The disk is full.');
  // Third obstacle: the size fits again, but the model is guarded and `hasAccess` is still false.
  model = { ...model, size_gb: 1, gated: true };
  await refused('This model needs access on Hugging Face');
  // After three refusals nothing has been unloaded, deleted or installed.
  expect(changes()).toEqual([]);

  // With access the installation does start, and its job fails afterwards. That error has to be
  // shown, and the notice of the running reinstallation has to end.
  hasAccess = true;
  install = () => {
    jobs = [{ repo_id: REPO, state: 'failed', error: 'No space after all' }];
    return { body: {} };
  };
  await refused('No space after all');
  await expect.element(page.getByText('Reinstalling…')).not.toBeInTheDocument();
});

test('a model that the speech engine holds for recognition is freed with it, and one that is held fast stays', async () => {
  model.installed = true;
  const held = { id: 'asr', name: 'Voice', checkpoint: REPO, unloadable: false };
  // The recognition entry cannot be unloaded by itself. The row's model is freed by unloading
  // `tts`, although that entry names another checkpoint.
  loaded = [held, { id: 'tts', name: 'Other', checkpoint: 'a/b', unloadable: true }];
  const { changes } = await showRows();
  await expect.element(page.getByText('In memory')).toBeVisible();
  await press('Delete');
  await confirm('Delete');
  await expect.element(page.getByRole('button', { name: 'Download' })).toBeVisible();
  expect(changes()).toEqual(['POST /model/unload/tts', 'DELETE /models/ondrelle/voice%2Bone']);

  model.installed = true;
  // Now the entry can be unloaded by itself, but its route answers `success: false`.
  loaded = [{ ...held, unloadable: true }];
  // The variables were changed behind the page's back, so the cached answers have to be fetched
  // again.
  await queryClient.invalidateQueries();
  await press('Delete');
  await confirm('Delete');
  await expect.element(page.getByText('Something went wrong').first()).toBeVisible();
  await expect.element(page.getByText('Installed')).toBeVisible();
  // Two requests from the first deletion and the failed unload. A DELETE after it would have made
  // four.
  expect(changes()).toHaveLength(3);
});

test('a failed download says what helps; put away, its next failure shows again', async () => {
  // The topic chooses the sentence that helps; the raw error appears only under the details.
  const full = { repo_id: REPO, state: 'failed', error: 'OSError 28', docs_topic: 'DISK_SPACE_LOW' };
  jobs = [full];
  install = () => {
    // The second failure equals the dismissed one in every field, so a dismissal remembered by
    // content would wrongly hide it.
    jobs = [full];
    return { body: {} };
  };
  await showRows();
  await press('Download failed');
  await expect.element(page.getByText('The disk is full.')).toBeVisible();
  await press('Details');
  await expect.element(page.getByText('OSError 28')).toBeVisible();
  await press('Dismiss');
  await expect.element(page.getByText('Download failed')).not.toBeInTheDocument();
  await press('Download');
  await expect.element(page.getByText('Download failed')).toBeVisible();
});

test('a wait before the next try goes on out of sight, and holds for every button that would start it', async () => {
  jobs = [{ repo_id: REPO, state: 'failed', error: 'The hub asks for a pause.', retry_after_seconds: 3 }];
  const { row } = await showRows();
  await expect.element(row.getByRole('button', { name: /^Retry in \d s$/ })).toBeDisabled();
  // Becomes true when the three seconds are over, which is how the test waits for the end of the
  // pause.
  await expect.element(row.getByRole('button', { name: 'Download' })).toBeEnabled();
  await press('Download failed');
  // The pause counts from the failure, not from the opening of its details, so this button is
  // ready at once.
  await expect.element(page.getByRole('button', { name: 'Retry', exact: true })).toBeEnabled();
});

test('a guarded model tells how to get access, and whether that was enough', async () => {
  model = { ...model, gated: true, access_url: 'https://example.org/ask' };
  // A failure for lack of access is not shown as a failed download but as a request to get access.
  jobs = [{ repo_id: REPO, state: 'failed', error: '401', docs_topic: 'HF_AUTH_FAILED' }];
  await showRows();
  await expect.element(page.getByText('Download failed')).not.toBeInTheDocument();
  await expect.element(page.getByText('This model needs access on Hugging Face')).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Ask for access' })).toBeVisible();
  await press('Check access');
  await expect.element(page.getByText('still missing')).toBeVisible();
  hasAccess = true;
  await press('Check access');
  await expect.element(page.getByText('You have access.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Retry' })).toBeEnabled();
});

test('an installed model that lacks terms, its own or of what it needs, leads to them', async () => {
  const agreed = { repo_id: 'a/b', required: true, accepted: true, fingerprint: 'x' };
  // The model's own terms are accepted and those of its dependency are not. One missing consent is
  // enough to replace `Installed`.
  model = {
    ...model,
    installed: true,
    license_acceptance: agreed,
    license_dependencies: [{ ...agreed, accepted: false }],
  };
  const { row } = await showRows();
  await expect.element(row).not.toHaveTextContent('Installed');
  await press('Accept licence to use');
  await expect.element(page.getByRole('dialog', { name: 'Licence · Voice' })).toBeVisible();
});
