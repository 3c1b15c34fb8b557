/*
 * Checks the panels that look after the machine: a system check run on demand, the audio tools
 * step of the first start, and the overview of media programs. The request doubles read local
 * variables when they answer, so a test changes the state of the service by changing a variable
 * between two steps. The helper mounts a panel as the frame around an empty page. A recurring rule
 * is that a failing service must leave the user a reason or another way on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Announcer } from '#page/components/announcer.tsx';
import { MediaTools } from '#page/components/machine/media-tools.tsx';
import { SetupMediaEngine } from '#page/components/machine/setup-media-engine.tsx';
import { SystemPreflight } from '#page/components/machine/system-preflight.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { MediaToolsStatus } from '#shared/wire/machine.ts';

// The cache is shared by the module, so an answer kept from one test could be shown in the next
// without a request.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const show = (frame: () => React.ReactNode) => showStudio({ pages: { '/': () => null }, frame });
const button = (name: string) => page.getByRole('button', { name });

test('the system is checked when asked; each finding can be told apart without colours, and none outlives the service', async () => {
  const found = (id: string, status: string, fix?: string) => ({ id, status, label: id, detail: `about ${id}`, fix });
  let gone = false;
  let rubbish = false;
  // The flags are read at each request, and rubbish is looked at before gone. That is why setting
  // rubbish further down takes effect while gone is still true.
  const made = answerRequests({
    'GET /setup/preflight': () =>
      rubbish
        ? { body: { checks: [null] } }
        : gone
          ? { status: 503, body: { detail: 'The service is gone' } }
          : {
              body: {
                ok: false,
                checks: [found('disk', 'fail', 'Make room'), found('media', 'warn'), found('memory', 'pass')],
              },
            },
  });
  await show(() => (
    <>
      <SystemPreflight />
      <Announcer />
    </>
  ));
  await expect.element(button('Check now')).toBeVisible();
  // The recorded requests are still empty here, so showing the panel does not start a check by
  // itself.
  expect(made).toEqual([]);

  await button('Check now').click();
  // Only the failed check is counted, not the warning. The sentence is looked for in the document
  // without asking that it be visible, as it may be meant for screen readers.
  await expect.element(page.getByText('1 check failed. See the hint beside it.')).toBeInTheDocument();
  await expect.element(page.getByRole('heading', { name: /disk.*Failed/ })).toBeVisible();
  await expect.element(page.getByText('Make room')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: /media.*Needs a look/ })).toBeVisible();
  await expect.element(page.getByRole('heading', { name: /memory.*Fine/ })).toBeVisible();

  gone = true;
  await button('Check again').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The service is gone');
  // The three findings of the first check must be gone, or they would look current beside the
  // error.
  expect(page.getByRole('listitem').elements()).toHaveLength(0);
  // This answer succeeds but holds null in place of a check. It has to end in an alert as well,
  // with another text than that of the lost service.
  rubbish = true;
  await button('Retry').click();
  await expect.element(page.getByRole('alert')).not.toHaveTextContent('The service is gone');
  await expect.element(page.getByRole('alert')).toBeVisible();
  gone = rubbish = false;
  await button('Retry').click();
  await expect.element(page.getByRole('heading', { name: /memory.*Fine/ })).toBeVisible();
});

test('the first start never waits for a download that does not begin; a failed way out says why', async () => {
  // The state stays idle however often it is read, like a download that was announced but never
  // starts.
  let status: MediaToolsStatus = { ready: false, ops: { acquire: { state: 'idle' } } };
  answerRequests({
    'GET /media-tools/status': () => ({ body: status }),
    'POST /media-tools/acquire': { status: 409, body: { detail: 'Nowhere to get it from' } },
    'POST /media-tools/ffmpeg/use-system': () => {
      status = { ready: true };
      return { body: {} };
    },
  });
  await show(SetupMediaEngine);
  await expect.element(page.getByText('Loading… Audio tools')).toBeVisible();
  // The buttons come only after the panel has waited for a while, so this check gets more time
  // than usual.
  await expect.element(button('Download'), { timeout: 10_000 }).toBeVisible();
  await button('Download').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Nowhere to get it from');
  // The double makes the status ready, and the panel must notice and take its buttons away.
  await button('Use the system’s').click();
  await expect.element(button('Download')).not.toBeInTheDocument();
});

test('a download whose progress can no longer be read does not hold up the first start', async () => {
  const acquire = { state: 'running', progress: 0.4 };
  let gone = false;
  answerRequests({
    'GET /media-tools/status': () => (gone ? { status: 503 } : { body: { ready: false, ops: { acquire } } }),
  });
  await show(SetupMediaEngine);
  await expect.element(page.getByText(/40%/)).toBeVisible();
  // From here the status cannot be read at all, although the last known state was a running
  // download at 0.4. The way out must appear instead of a progress that stands still.
  gone = true;
  await expect.element(button('Use the system’s')).toBeVisible();
});

test('a media program is taken from the user only with the host’s leave; cancelling changes nothing', async () => {
  // The first request for leave is cancelled and yields null, the second is granted. Each call
  // takes one entry off the front.
  const grants = [null, { authorization: 'ab'.repeat(32), path: '/opt/ffmpeg' }];
  bridgeDouble({ files: { authorizeMediaTool: () => Promise.resolve(grants.shift()!) } });
  const sent: unknown[] = [];
  const made = answerRequests({
    'GET /media-tools/status': {
      body: {
        ready: true,
        tools: {
          ffmpeg: { ok: true, version: '5.1', path: '/usr/bin/ffmpeg', origin: 'elsewhere', own: false },
          ffprobe: { ok: true, own: true },
          ytdlp: { version: '2026.1', own: false },
        },
      },
    },
    async 'POST /media-tools/ffmpeg/custom-path'(request) {
      sent.push(await request.json());
      return { status: 422, body: { detail: 'The chosen file is not ffmpeg' } };
    },
  });
  await show(MediaTools);
  await expect.element(page.getByText('5.1 / /usr/bin/ffmpeg')).toBeVisible();
  await expect.element(page.getByText('elsewhere')).toBeVisible();
  // Only the other program came with the backend.
  expect(button('Use Ondrelle’s own').elements()).toHaveLength(1);
  await expect.element(page.getByText('yt-dlp belongs to your system')).toBeVisible();
  expect(button('Update').elements()).toHaveLength(0);
  const choose = button('Choose file').first();
  await choose.click();
  // One entry left shows that the cancelled request has been answered before the second click
  // begins.
  await expect.poll(() => grants).toHaveLength(1);
  await choose.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The chosen file is not ffmpeg');
  // Only the authorization is sent on, not the path that came with it. Together with the single
  // POST counted below, this shows that the cancelled attempt sent nothing.
  expect(sent).toEqual([{ authorization: 'ab'.repeat(32) }]);
  expect(made.filter((line) => line.startsWith('POST'))).toHaveLength(1);
});
