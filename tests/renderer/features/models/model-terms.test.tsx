/*
 * Follows licence terms through the page: refused work opens a dialog, the terms are read, ticked
 * and accepted by their fingerprint, and the error disappears. The backend is played by `terms`:
 * `acceptance` works out afresh whether the accepted fingerprint is the one in force, accepting
 * writes to the same record, and `sent` keeps each attempt. Further tests deal with terms that
 * cannot be loaded or drawn, and with the reviewed installation, in which a plan is prepared first
 * and then committed.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useState } from 'react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { LicenceAcceptanceFooter } from '#page/features/models/terms/acceptance-footer.tsx';
import { ModelLicenceGate } from '#page/features/models/terms/model-licence-gate.tsx';
import { ModelLicense } from '#page/features/models/terms/model-license.tsx';
import { describeError } from '#page/lib/api/api-error.ts';
import { fetchAddress } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { announceModelLicenceRequired } from '#page/lib/models/model-licence.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { takeFaults } from '#tests/support/page/faults.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import type { LicenceInfo, ModelInstallPlan } from '#shared/wire/model-terms.ts';

const VOICE = 'marlow/studio';
const HELPER = 'marlow/helper';

/** The terms in force and what was accepted, by model. */
let terms: Record<string, { fingerprint: string; accepted?: string }>;
/**
 * Returns the refusal for a model, or undefined to let the acceptance through.
 */
let accept: (repoId: string) => Answer | undefined;
let sent: Record<string, unknown>[];

const acceptance = (repo_id: string) => {
  const { fingerprint, accepted } = terms[repo_id]!;
  // Acceptance holds for one fingerprint only. When the terms of `HELPER` move from `h1` to `h2`,
  // an accepted `h1` no longer counts, without anything being withdrawn.
  return { repo_id, fingerprint, required: true, accepted: accepted === fingerprint, category: 'conditions' };
};
/**
 * Returns a function, so that the acceptance is worked out at each request and not once when the
 * routes are set up.
 */
const details = (repoId: string) => () => ({ body: { info: { license: 'Studio 2' }, acceptance: acceptance(repoId) } });

beforeEach(() => {
  queryClient.clear();
  terms = { [VOICE]: { fingerprint: 'v1' }, [HELPER]: { fingerprint: 'h1' } };
  accept = () => undefined;
  sent = [];
});
afterEach(() => vi.unstubAllGlobals());

const backend = (more: Parameters<typeof answerRequests>[0] = {}) =>
  answerRequests({
    [`GET /models/licenses/details/${VOICE}`]: details(VOICE),
    [`GET /models/licenses/details/${HELPER}`]: details(HELPER),
    'POST /generate': () => {
      // The refusal names only the models whose terms are still open. Once none is left, the same
      // request succeeds.
      const models = [VOICE, HELPER].map(acceptance).filter(({ accepted }) => !accepted);
      return models.length
        ? { status: 403, body: { detail: { code: 'model_licence_required', models } } }
        : { body: {} };
    },
    'POST /models/licenses/accept': async (request) => {
      const body = (await request.json()) as { repo_id: string; fingerprint: string };
      // Recorded before the refusal is decided, so `sent` also holds attempts that failed.
      sent.push(body);
      const refusal = accept(body.repo_id);
      // A refused attempt leaves the record as it was.
      if (!refusal) terms[body.repo_id]!.accepted = body.fingerprint;
      return refusal ?? { body: {} };
    },
    ...more,
  });

/** Work that the backend refuses until the terms are accepted. */
function Work() {
  const [error, setError] = useState<unknown>();
  const [done, setDone] = useState(false);
  // Takes the error away once the terms it asked for are accepted; the work itself is not started
  // again.
  useResolvedLicenceError(error, () => setError(undefined));
  const start = () => fetchAddress('/generate', { method: 'POST' }).then(() => setDone(true), setError);
  return (
    <>
      <button onClick={() => void start()}>Speak</button>
      {error !== undefined && <p>{describeError(error)}</p>}
      {done && <p>Spoken</p>}
    </>
  );
}

const show = (part: React.ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>{part}</KitProvider>
    </QueryClientProvider>,
  );
const button = (name: string | RegExp) => page.getByRole('button', { name });
const tick = (name: string) => page.getByRole('checkbox', { name }).click();
/**
 * The sentence that `Work` shows for the 403, used to see the error come and go.
 */
const REFUSED = 'This model can be used once you have accepted its licence.';

test('refused work asks for the terms it lacks; once they are accepted its error goes and the same press works', async () => {
  backend();
  await show(
    <>
      <Work />
      <ModelLicenceGate />
    </>,
  );
  await button('Speak').click();
  await expect.element(page.getByRole('dialog', { name: 'A licence needs your consent' })).toBeVisible();
  const acceptAll = button('Accept licences (2)');
  await tick(VOICE);
  // One tick of two is not enough: the button accepts all the terms together.
  await expect.element(acceptAll).toBeDisabled();
  await tick(HELPER);
  await acceptAll.click();
  await expect.element(page.getByRole('dialog', { name: 'Licence accepted' })).toBeVisible();
  await button('Close').click();
  await expect.element(page.getByText(REFUSED)).not.toBeInTheDocument();
  // Accepting has only cleared the error. The work runs because it is pressed a second time.
  await button('Speak').click();
  await expect.element(page.getByText('Spoken')).toBeVisible();
});

test('terms that have changed since they were shown are shown and ticked again, and what was accepted before stays', async () => {
  // `VOICE` passes. The first attempt for `HELPER` changes its terms to `h2` and is refused; the
  // second finds `h2` in place and passes.
  accept = (repoId) => {
    if (repoId === VOICE || terms[HELPER]!.fingerprint === 'h2') return undefined;
    terms[HELPER]!.fingerprint = 'h2';
    return { status: 409, body: { detail: { code: 'terms_changed' } } };
  };
  backend();
  await show(
    <>
      <Work />
      <ModelLicenceGate />
    </>,
  );
  await button('Speak').click();
  await tick(VOICE);
  await tick(HELPER);
  await button('Accept licences (2)').click();

  // The count has gone from the name because only `HELPER` is left. Its tick was for the old text,
  // so the button is disabled until the new one is ticked.
  await expect.element(button('Accept licence')).toBeDisabled();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The terms have changed');
  await tick(HELPER);
  await button('Accept licence').click();
  await expect.element(page.getByRole('dialog', { name: 'Licence accepted' })).toBeVisible();
  // `v1` appears once: the acceptance that succeeded is not sent again when the other is repeated.
  expect(sent.map(({ fingerprint }) => fingerprint)).toEqual(['v1', 'h1', 'h2']);
  await button('Close').click();
  await expect.element(page.getByText(REFUSED)).not.toBeInTheDocument();
});

test('on a Mac the way back from a licence stands apart, at the start', async () => {
  // One model is accepted and the other is not, so the footer has both something to withdraw and
  // something to accept.
  terms[VOICE]!.accepted = 'v1';
  // The distances below are in pixels, so the width of the page has to be fixed; a narrow one
  // would leave no room for the gap.
  await page.viewport(1280, 820);
  const { bridge } = bridgeDouble();
  // Only the platform differs from the usual bridge double, so the order of the buttons depends on
  // it alone.
  vi.stubGlobal('ondrelle', { ...bridge, app: { ...bridge.app, platform: 'darwin' } });
  const models = [VOICE, HELPER].map((id) => ({ ...acceptance(id), label: id }));
  await show(
    <LicenceAcceptanceFooter models={models} onClose={() => {}}>
      Terms
    </LicenceAcceptanceFooter>,
  );
  const places = [/^Withdraw/, 'Close', 'Accept licence'].map((name) => button(name).element().getBoundingClientRect());
  const [withdraw, close, accept] = places as [DOMRect, DOMRect, DOMRect];
  expect(withdraw.left).toBeLessThan(40);
  // The wide gap sets the withdrawal apart, while the other two buttons stand close together with
  // `Close` first.
  expect(close.left - withdraw.right).toBeGreaterThan(300);
  expect(accept.left - close.right).toBeLessThan(20);
});

test('another refusal adds its terms to those being read; terms of a strange form are shown as far as they go', async () => {
  // `license` is an object where the usual details have a string, and `variants` is a string. The
  // terms must still be shown and ticked.
  const strange = {
    info: { license: { name: 'Studio' }, variants: 'many' },
    acceptance: acceptance(VOICE),
    history: {},
  };
  backend({ [`GET /models/licenses/details/${VOICE}`]: { body: strange } });
  await show(<ModelLicenceGate />);
  // Announced directly, without any refused work behind it.
  announceModelLicenceRequired({ code: 'model_licence_required', models: [acceptance(VOICE)] });
  await tick(VOICE);
  announceModelLicenceRequired({ code: 'model_licence_required', models: [acceptance(HELPER)] });
  // The second announcement arrives while the dialog is open. It has to add to the list without
  // starting over, so the first tick is still there.
  await expect.element(page.getByRole('checkbox', { name: VOICE })).toBeChecked();
  await tick(HELPER);
  await expect.element(button('Accept licences (2)')).toBeEnabled();
});

test('terms that cannot be read cannot be accepted', async () => {
  backend({ [`GET /models/licenses/details/${HELPER}`]: { status: 503, body: {} } });
  await show(
    <>
      <Work />
      <ModelLicenceGate />
    </>,
  );
  await button('Speak').click();
  // The details of the first model load as usual; the second has to be opened to see its failure.
  await button(`2. ${HELPER}`).click();
  await expect.element(page.getByText('The licence could not be loaded.')).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: HELPER })).toHaveAttribute('aria-disabled', 'true');
});

test('terms that cannot be drawn end with their dialog, which opens again', async () => {
  backend({ [`GET /models/licenses/details/${VOICE}`]: { status: 503, body: {} } });
  // The cast lets an object through where the type does not allow one, so that drawing the terms
  // fails. The details route answers 503 and supplies nothing better.
  const info = { license: { name: 'Studio 2' } } as unknown as LicenceInfo;
  await show(<ModelLicense repoId={VOICE} label="Studio" info={info} />);
  // Opened twice to show that the failure is not kept: after closing, the button works again.
  for (let opening = 0; opening < 2; opening++) {
    await button(/^Licence: /).click();
    await expect.element(page.getByText('The licence could not be loaded.')).toBeVisible();
    await button('Close').click();
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
  // One fault for each of the two openings.
  expect(takeFaults()).toHaveLength(2);
});

/**
 * A plan with no blockers that can be confirmed once its notice is ticked. Tests override the part
 * they want to spoil.
 */
const plan = (more: Partial<ModelInstallPlan> = {}): ModelInstallPlan => ({
  enforcement: 'reviewed_install_only',
  readiness: 'ready',
  blockers: [],
  repo_id: VOICE,
  target: 'local',
  registry_digest: 'r1',
  plan_id: 'p1',
  plan_digest: 'd1',
  components: [{ id: 'weights' }],
  documents: [{ id: 'terms', title: 'Terms', text: 'All of them', sha256: 'aa' }],
  acknowledgement: { text: 'Read this notice' },
  ...more,
});

test('a reviewed installation is confirmed only for a whole plan, and a failed one starts from a new plan', async () => {
  // Unlike the default document, this one has no title and demands an agreement. Such a plan
  // leaves questions open and cannot be confirmed.
  let prepared = plan({ documents: [{ id: 'terms', text: 'x', sha256: 'aa', agreement_required: true }] });
  let status = 'incomplete';
  const commits: unknown[] = [];
  backend({
    'POST /models/install/prepare': () => ({ body: prepared }),
    'POST /models/install/commit': async (request) => {
      commits.push(await request.json());
      return { body: { status } };
    },
  });
  await show(<ModelLicense repoId={VOICE} label="Studio" info={{ registry_digest: 'r1' }} />);
  await button(/^Licence: /).click();
  const section = button('Verified install (preview)');
  await section.click();
  await button('Prepare verified install').click();
  await expect.element(page.getByText('not possible until the open questions are settled')).toBeVisible();

  // The route reads `prepared` at each request, so preparing again fetches the whole plan.
  prepared = plan();
  await button('Prepare verified install').click();
  await tick('I have read this notice');
  await button('Confirm and verify files').click();
  // The section folds when the commit has been answered, so it has to be opened again to read the
  // result.
  await expect.element(section).toHaveAttribute('aria-expanded', 'false');
  await section.click();
  await expect.element(page.getByText('The check could not be finished.')).toBeVisible();

  status = 'verified';
  // After a failed check the plan is prepared anew and the notice ticked again; nothing is carried
  // over from the first try.
  await button('Prepare verified install').click();
  await tick('I have read this notice');
  await button('Confirm and verify files').click();
  await expect.element(section).toHaveAttribute('aria-expanded', 'false');
  await section.click();
  await expect.element(page.getByText('The files were verified in a separate folder.')).toBeVisible();
  // The second commit is the verified one. It repeats the id and digest of the plan, which ties
  // the consent to exactly what was shown, and lists the documents of that plan.
  expect(commits[1]).toEqual({
    plan_id: 'p1',
    plan_digest: 'd1',
    acknowledged_document_ids: ['terms'],
    acknowledged: true,
  });
});

test('a plan that is still being prepared ends with its dialog', async () => {
  let aborted = false;
  backend({
    'POST /models/install/prepare': (request) =>
      new Promise((_, reject) => {
        request.signal.addEventListener('abort', () => {
          aborted = true;
          reject(request.signal.reason as Error);
        });
      }),
  });
  await show(<ModelLicense repoId={VOICE} label="Studio" info={{ registry_digest: 'r1' }} />);
  await button(/^Licence: /).click();
  await button('Verified install (preview)').click();
  await button('Prepare verified install').click();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => aborted).toBe(true);
  await button(/^Licence: /).click();
  await button('Verified install (preview)').click();
  // Reopened, the section is ready for a new start, and the abort is not reported as a failed
  // check.
  await expect.element(button('Prepare verified install')).toBeEnabled();
  await expect.element(page.getByText('The check could not be finished.')).not.toBeInTheDocument();
});
