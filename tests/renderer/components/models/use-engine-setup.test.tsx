/*
 * Lets the hook act once on a faked machine and compares the requests it posts with the expected
 * ones. A machine is a set of answers to the GET routes, fix renders the hook against them and
 * notes the posts as plain strings, and install and choice build the strings to compare with.
 * Where a download or a choice of engine cannot help, the tests look instead at the repair request
 * and the toast. The query cache and the repair agent store are shared by the module, so both are
 * reset around the tests.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { toastManager } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { ENGINE_SELECTED_EVENT } from '#page/lib/engines/select-engine.ts';
import { useEngineSetup } from '#page/components/models/use-engine-setup.ts';
import { REPAIR_AGENT_OPEN_EVENT, repairAgents, takePendingRepairRequest } from '#page/lib/repair-request.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

// Engine and model lists cached by the test before would otherwise be served in place of the
// machine described here.
beforeEach(() => queryClient.clear());
afterEach(() => {
  vi.unstubAllGlobals();
  repairAgents.setState({ installed: false });
});

/**
 * The extra fields are spread last, so a test can override a default such as available.
 */
const engine = (id: string, more: object = {}) => ({ id, available: true, ...more });
const model = (repo_id: string, more: object = {}) => ({
  repo_id,
  role: 'TTS',
  required: true,
  installed: false,
  ...more,
});

interface Machine {
  active?: string;
  backends: object[];
  models?: object[];
  recommended?: object[];
}

/** What one press does: the downloads and choices made. */
async function fix({ active = 'a', backends, models = [], recommended = [] }: Machine) {
  const posted: string[] = [];
  const note = async (request: Request) => {
    // Drops the first four characters of the path, so /api/models/install is noted as
    // "/models/install" followed by its JSON body.
    posted.push(`${new URL(request.url).pathname.slice(4)} ${await request.text()}`);
    return { body: {} };
  };
  // The answers must be in place before the hook renders, since it may start asking at once. The
  // model in use is named "chosen" throughout, which is why the cases below use that id.
  answerRequests({
    'GET /engines': { body: { tts: { active, active_model: 'chosen', backends } } },
    'GET /models': { body: { models } },
    'GET /models/install/status': { body: { jobs: [] } },
    'GET /setup/recommendations': { body: { models: recommended } },
    'POST /models/install': note,
    'POST /engines/select': note,
  });
  const { result, act } = await renderHook(() => useEngineSetup('clone'), {
    wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>,
  });
  // Waits for the whole repair, so the list is complete when it is returned.
  await act(() => result.current.fix());
  return posted;
}

/**
 * Compared as text, so the order of the keys must match what the hook sends. The same goes for
 * family and backend_id below.
 */
const install = (repo_id: string) => `/models/install ${JSON.stringify({ repo_id })}`;
const choice = (backend_id: string) => `/engines/select ${JSON.stringify({ family: 'tts', backend_id })}`;

// A broken chosen model is downloaded again and the recommended "m" is left alone. With a model
// missing, "asr" is passed over for its role and "extra" because it is not required, which leaves
// "m". In the last case "a" is not available and "b" cannot be routed; of the two that remain,
// "dedirarur" wins although "c" stands before it, so the order of the list does not decide.
test.each<[what: string, machine: Machine, posted: string[]]>([
  ['nothing is missing', { backends: [engine('a')], models: [model('chosen', { installed: true })] }, []],
  [
    'the chosen model is broken',
    {
      backends: [engine('a')],
      models: [model('chosen', { installed: true, incomplete: true })],
      recommended: [model('m')],
    },
    [install('chosen')],
  ],
  [
    'a needed model is missing',
    {
      backends: [],
      models: [model('chosen')],
      recommended: [model('asr', { role: 'asr' }), model('extra', { required: false }), model('m')],
    },
    [install('m')],
  ],
  [
    'another engine could speak',
    {
      backends: [
        engine('a', { available: false }),
        engine('b', { routing_status: 'unavailable' }),
        engine('c'),
        engine('dedirarur'),
      ],
    },
    [choice('dedirarur')],
  ],
])('one press mends it when %s', async (_what, machine, posted) => {
  const selected = vi.fn();
  addEventListener(ENGINE_SELECTED_EVENT, selected);
  expect(await fix(machine)).toEqual(posted);
  removeEventListener(ENGINE_SELECTED_EVENT, selected);
  // Choosing an engine must announce itself once, and a download not at all. The expected count is
  // taken from the posts of the case, so it is 1 in the last case and 0 in the others.
  expect(selected).toHaveBeenCalledTimes(posted.filter((request) => request.startsWith('/engines/select')).length);
  expect(takePendingRepairRequest()).toBeNull();
});

test('what it cannot mend goes to the repair agent, and to the person where there is none', async () => {
  const told = vi.spyOn(toastManager, 'add');
  // The active engine "a" is not in the list and "b" cannot be routed, so there is neither an
  // engine to choose nor a model to download.
  const machine = { backends: [engine('b', { routing_status: 'unavailable' })] };
  expect(await fix(machine)).toEqual([]);
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ type: 'error', title: tr('engines.none_ready_title') }));
  expect(takePendingRepairRequest()).toBeNull();

  // Forgets the toast of the first run, as the last check is that the second run shows none.
  told.mockClear();
  repairAgents.setState({ installed: true });
  let report: string | undefined;
  // Takes the request while the event is being handled, so the request has to be stored before the
  // event is sent.
  const take = () => (report = takePendingRepairRequest()?.report);
  addEventListener(REPAIR_AGENT_OPEN_EVENT, take, { once: true });
  await fix(machine);
  expect(report).toMatch(/^ACTION_REQUEST: .* operation "clone"\. The required model is installed, but no compatible/);
  expect(told).not.toHaveBeenCalled();
});
