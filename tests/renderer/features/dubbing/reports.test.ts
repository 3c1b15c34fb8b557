/*
 * Runs dubbing commands against the shared dub session and a scripted backend, then checks what
 * the user is told and how the session is left. A test opens a dub with openDub, scripts the
 * network with answerRequests and calls the command directly, without rendering a page. The
 * outcome is read from the toast spy, the recorded request lines and dubSession. Because the
 * session is one store for the whole module, openDub has to come before the command. In the
 * request keys, `job` is the id of the dub and `task` the id that the generate answer hands out.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanUpLines, mirrorDelivery } from '#page/features/dubbing/page/in-place-commands.ts';
import { generateTargets, resumeWork, translateTargets } from '#page/features/dubbing/page/work/commands.ts';
import type { Translator } from '#page/features/dubbing/page/work/translator.ts';
import { tr } from '#page/i18n/index.ts';
import { joinList } from '#page/i18n/joined.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { restoreDubDraft } from '#page/lib/dubbing/restore-draft.ts';
import { DUB_REPLACED } from '#page/lib/dubbing/steps/run.ts';
import { cancelDub } from '#page/lib/dubbing/steps/stop.ts';
import { toastManager } from '#page/lib/toast.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { linesOf, noAnswer, report } from '#tests/support/page/dub-backend.ts';
import { openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const languages = [
  { lang: 'Spanish', code: 'es' },
  { lang: 'French', code: 'fr' },
];
/**
 * The object has only the fields named here, hence the cast through unknown. A count of 1 leaves
 * Spanish as the single target and 2 adds French; the main target is Spanish either way.
 */
const byCodex = (count: number) =>
  translateTargets(
    {
      code: 'es',
      target: 'Spanish',
      targets: languages.slice(0, count),
      agent: { id: 'codex', label: 'Codex', available: true },
    } as unknown as Translator,
    true,
  );

test.each<[what: string, begin: () => Promise<void>, request: string]>([
  ['a clean-up', cleanUpLines, 'POST /dub/cleanup-segments/job'],
  ['a copy of the delivery', mirrorDelivery, 'POST /dub/prosody-mirror/job'],
  ['an agent’s translation', () => byCodex(1), 'GET /glossary/job'],
  ['an agent’s translation into two languages', () => byCodex(2), 'GET /glossary/job'],
])('%s that is cancelled is told neither as done nor as failed', async (_, begin, request) => {
  openDub(linesOf('one', 'two'));
  // An agent row that got past the glossary request to the bridge would be rejected there instead
  // of receiving a text.
  bridgeDouble({ repair: { translate: () => Promise.reject(new Error('Not asked')) } });
  const notices = vi.spyOn(toastManager, 'add');
  const made = answerRequests({ [request]: noAnswer, 'POST /dub/abort/job': { body: {} } });
  const ended = begin();
  // The command has to be waiting on its request when the cancel comes, or the test would only
  // stop a run that had not begun. That is also why begin() is not awaited above.
  await expect.poll(() => made).toContain(request);
  // Waiting for both lets the command unwind completely, so a toast raised late would still be
  // counted below.
  await Promise.all([cancelDub(), ended]);
  expect(notices).not.toHaveBeenCalled();
  expect(dubSession.getState()).toMatchObject({ phase: 'editing', error: null });
});

test('a run of two languages that was cut off in the first goes on with both, also after a restart', async () => {
  const translations = { es: 'Uno', fr: 'Un' };
  // Both translations are in place, so generating needs no translator. multiTargets holds the
  // languages beyond the main one: slice(1) leaves French.
  openDub([{ ...linesOf('One')[0]!, text: 'Uno', translations }], { multiTargets: languages.slice(1) });
  const asked: unknown[] = [];
  const backend = {
    'POST /dub/generate/job': async (request: Request) => {
      asked.push(((await request.json()) as { language: string }).language);
      return { body: { task_id: 'task' } };
    },
    'GET /jobs/task': { body: {} },
  };
  const translator = { code: 'es', target: 'Spanish', targets: languages } as unknown as Translator;
  // The stream reports no `done`, which cuts the run off during Spanish, before French is asked
  // for.
  answerRequests({ ...backend, 'GET /tasks/stream/task': report() });
  await generateTargets(translator);
  expect(asked).toEqual(['Spanish']);

  // Plays the restart: the state is rebuilt as a draft and, because of `true`, replaces the
  // store's state instead of being merged into it.
  dubSession.setState(restoreDubDraft({ ...dubSession.getState(), segments: shownLines() }), true);
  // The old task now reports its end, so resuming picks Spanish up by its task and does not ask
  // for it again; only French is added to `asked`.
  answerRequests({ ...backend, 'GET /tasks/stream/task': report({ type: 'done', tracks: ['es'], sync_scores: [1] }) });
  await resumeWork(translator);
  expect(asked).toEqual(['Spanish', 'French']);
  expect(dubSession.getState()).toMatchObject({
    target: 'Spanish',
    multiTargets: languages.slice(1),
    recovery: null,
    phase: 'done',
  });
  expect(shownLines()).toMatchObject([{ text: 'Uno' }]);
});

test('a run of several languages that another device has ended leaves the rest to that one', async () => {
  openDub(linesOf('One').map((line) => ({ ...line, translations: { es: 'Uno', fr: 'Un' } })));
  // The request itself is accepted, and the replacement is told only by the stream. Going on with
  // French would post a second time, so a count of 1 shows that the run stopped.
  const made = answerRequests({
    'POST /dub/generate/job': { body: { task_id: 'task' } },
    'GET /tasks/stream/task': report({ type: 'cancelled', reason: 'replaced' }),
  });
  await generateTargets({ code: 'es', target: 'Spanish', targets: languages } as unknown as Translator);
  expect(made.filter((line) => line === 'POST /dub/generate/job')).toHaveLength(1);
  // A cancel by the user leaves error null, but here the user did not stop the run and has to be
  // told why it ended.
  expect(dubSession.getState()).toMatchObject({ phase: 'editing', error: DUB_REPLACED });
});

test('that all translations were written by somebody, and stay, is said to whoever asks for new ones', async () => {
  // text_edited marks the only line as somebody's own wording, which a new translation must not
  // overwrite.
  openDub(linesOf('One').map((line) => ({ ...line, text: 'Uno', translations: { es: 'Uno' }, text_edited: true })));
  const notices = vi.spyOn(toastManager, 'add');
  const made = answerRequests({});
  const engine = { id: 'nllb' };
  const translator = { code: 'es', target: 'Spanish', targets: languages.slice(0, 1), engine, ready: true };
  await translateTargets(translator as unknown as Translator);
  expect(notices).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: tr('dub.translations_kept') }));
  // Nothing is scripted and nothing is asked: with no line left to translate, the command ends
  // before any request.
  expect(made).toEqual([]);
});

test('a language that the translator lacks waits for a pasted translation, and the others are dubbed', async () => {
  openDub(linesOf('One').map((line) => ({ ...line, translations: { es: 'Uno' } })));
  const notices = vi.spyOn(toastManager, 'add');
  const made = answerRequests({
    'POST /dub/generate/job': { body: { task_id: 'task' } },
    'GET /tasks/stream/task': report({ type: 'done', tracks: ['es'], sync_scores: [1] }),
  });
  const engine = { id: 'nllb', display_name: 'NLLB' };
  // reach lists the codes this translator can handle. French is not in it and has no translation
  // yet, while Spanish already has one.
  const translator = { code: 'es', target: 'Spanish', targets: languages, engine, ready: true, reach: ['en', 'es'] };
  await generateTargets(translator as unknown as Translator);
  // One generate request and one stream, both for Spanish; a second pair would mean that French
  // was dubbed without a text.
  expect(made).toEqual(['POST /dub/generate/job', 'GET /tasks/stream/task']);
  expect(dubSession.getState()).toMatchObject({ phase: 'done', error: null });
  const title = tr('dub.translator_lacks', { engine: 'NLLB', languages: joinList(['French']) });
  expect(notices).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title }));
});
