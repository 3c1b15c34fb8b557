/*
 * Tries the dub's side panels one by one, outside the full dub page: source, failure card,
 * translation and export. Each test opens a dub in the shared session, shows a panel as a page of
 * its own and then uses it. What a panel does is read from the session, from mocked callbacks,
 * from the requests made or from the desktop bridge, whose file saving is replaced by a mock. The
 * export tests also check what outlives the panel, since an export goes on after its page is left.
 */
import { Outlet } from '@tanstack/react-router';
import { useRef } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DubExportPanel } from '#page/features/dubbing/export/export-panel.tsx';
import { FailureCard } from '#page/features/dubbing/page/banners.tsx';
import { startUpload } from '#page/features/dubbing/page/intake.ts';
import { DubSourcePanel } from '#page/features/dubbing/source/source-panel.tsx';
import { DubTranslationPanel } from '#page/features/dubbing/translation/translation-panel.tsx';
import { tr } from '#page/i18n/index.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { linesOf } from '#tests/support/page/dub-backend.ts';
import { linesIn, openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

const session = () => dubSession.getState();
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The keys go to whatever has the focus, so the search field of the menu must have it before
 * anything is typed.
 */
async function pick(menu: string, query: string) {
  await page.getByRole('button', { name: menu }).click();
  await expect.element(page.getByRole('combobox', { name: menu })).toHaveFocus();
  await userEvent.keyboard(`${query}{Enter}`);
}
const choice = (name: string) => page.getByRole('radio', { name, exact: true });

/**
 * Opens a dub of one line, l0, whose fields a test can override. The frame is a bare outlet, so
 * nothing but the panel is on the page.
 */
async function show(panel: () => React.ReactNode, fields: Partial<DubSession> = {}) {
  openDub(linesOf('one'), { filename: 'Harbour.mp4', ...fields });
  await showStudio({ pages: { '/': panel }, frame: () => <Outlet /> });
}

/**
 * Shared by the tests and not cleared between them; each of the two is checked in one test alone.
 */
const onFile = vi.fn();
const onUrl = vi.fn();
function Source() {
  const chooser = useRef<HTMLInputElement>(null);
  const nothing = () => undefined;
  return (
    <DubSourcePanel
      inputRef={chooser}
      removable
      confirmRemove={session().segments.length > 0}
      onFile={onFile}
      onUrl={onUrl}
      onSubtitles={nothing}
      onRemove={nothing}
    />
  );
}

/**
 * Drops a file as a browser would. The event starts at the heading and bubbles, so it reaches a
 * handler on any element around it.
 */
async function drop(file: File) {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(file);
  const target = await page.getByRole('heading', { name: tr('dub.upload_transcribe') }).findElement();
  target.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
}

test('another film takes the place of unsaved lines only after a question', async () => {
  await show(Source);
  const film = new File(['film'], 'Other.mp4');
  await drop(film);
  await button(tr('common.cancel')).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Cancelling must leave the film unused, and the second drop of the same film has to ask again.
  expect(onFile).not.toHaveBeenCalled();
  await drop(film);
  await button(tr('dub.change_file')).click();
  await expect.poll(() => onFile.mock.calls).toEqual([[film]]);
});

test('a film that broke off on its way is sent once more', async () => {
  await show(FailureCard);
  // As it is when a first film is being uploaded: no lines and no job yet.
  dubSession.setState({ segments: [], jobId: null, phase: 'idle' });
  const made = answerRequests({ 'POST /dub/upload': { status: 502, body: {} } });
  // A 502 must not make this throw, since the failure is for the card to show. Its retry sends the
  // film without it being chosen again.
  await startUpload(new File(['film'], 'Harbour.mp4'));
  await button(tr('common.retry')).click();
  await expect.poll(() => made).toEqual(['POST /dub/upload', 'POST /dub/upload']);
});

test('a link is taken with its cookies, unless they are too large', async () => {
  openDub([]);
  await show(Source, { segments: [], jobId: null });
  await page.getByRole('textbox', { name: tr('dub.paste_url') }).fill('https://video.test/a');
  await button(tr('dub.advanced')).click();
  const cookies = page.getByLabelText(tr('dub.youtube_cookie_file'));
  // The size is in bytes, and the content is just zeros, as the length alone is tested.
  const choose = async (name: string, size: number) =>
    cookies.first().upload(new File([new Uint8Array(size)], name, { type: 'text/plain' }));
  await choose('Small.txt', 10);
  await expect.element(page.getByText('Small.txt')).toBeVisible();
  // One byte more than 1 MiB, the smallest size over that limit.
  await choose('Large.txt', 2 ** 20 + 1);
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('dub.cookie_size_error'));
  await button(tr('dub.ingest')).click();
  // The null is in the place of the cookies: once the large file is refused, the small one chosen
  // before it isn't sent either.
  expect(onUrl).toHaveBeenCalledExactlyOnceWith('https://video.test/a', null, false);
});

/**
 * Shows the panel with Argos as the engine and its package from English to Spanish missing. The
 * quality for engines is cinematic, which is what the session should have after a change from the
 * agent.
 */
const Translation = () => (
  <DubTranslationPanel
    locked={false}
    provider={{ id: 'argos', display_name: 'Argos', category: 'offline', installed: true }}
    agentLabel={undefined}
    agentAvailable
    engineQuality="cinematic"
    argos={{
      error: null,
      missing: [{ source_lang: 'en', target_lang: 'es', installed: false }],
      blocked: true,
      installing: false,
      retry: vi.fn(),
      install: vi.fn(),
    }}
  />
);

test('the language of the dub brings its dialect along, and leaves those that are made besides', async () => {
  await show(Translation, { dialect: 'es-MX', multiTargets: [{ lang: 'Portuguese', code: 'pt' }], quality: 'agent' });
  await expect.element(page.getByText('en → es')).toBeVisible();
  await pick(tr('dub.target_language'), 'pt-PT');
  // Choosing pt-PT sets both language and dialect. Portuguese was also among the further languages
  // and is taken out there, or it would be made twice.
  expect(session()).toMatchObject({ target: 'Portuguese', dialect: 'pt-PT', multiTargets: [] });
  await pick(tr('dub.manage_languages'), 'german');
  expect(session().multiTargets).toEqual([{ lang: 'German', code: 'de' }]);
  await choice('Argos').click();
  // The agent was chosen until now; going over to an engine brings back the quality given in
  // engineQuality.
  expect(session().quality).toBe('cinematic');
});

test('subtitles are exported with the lines as they are now, and a failure is told in place', async () => {
  const synced: unknown[] = [];
  answerRequests({
    'POST /dub/sync-transcript/job': async (request) => {
      synced.push(await request.json());
      return { body: {} };
    },
  });
  // The first save is cancelled by the user, all later ones fail.
  const saveAudio = vi.fn().mockResolvedValueOnce({ canceled: true }).mockRejectedValue(new Error('No room'));
  bridgeDouble({ files: { saveAudio } });
  await show(() => <DubExportPanel disabled={false} />);
  await page.getByText(tr('exportModal.export_options')).click();
  await choice('SRT').click();
  // A double click should ask for one file, so a single call is expected below.
  await button(tr('exportModal.export')).dblClick();
  await expect
    .poll(() => saveAudio.mock.calls)
    .toMatchObject([
      [{ url: '/api/dub/srt/job?lang=original&dual=false', suggestedName: 'ondrelle-job-original-srt.srt' }],
    ]);
  // The lines were sent before the subtitles were saved, since the address names just the job and
  // not its text.
  expect(synced).toMatchObject([{ segments: [{ id: 'l0', text: 'one' }] }]);
  await choice(tr('exportModal.wav_lossless')).click();
  // Sound needs a dubbed track, and there is none until es is set below.
  await expect.element(button(tr('exportModal.export'))).toBeDisabled();

  dubSession.setState({ tracks: ['es'] });
  await button(tr('exportModal.export')).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No room');
  // Still the one from the subtitles: exporting sound doesn't send the lines.
  expect(synced).toHaveLength(1);

  // The lines show another language than that of the dub.
  const [line] = shownLines();
  const segments = linesIn([{ ...line!, translations: { es: 'uno' } }], 'French');
  dubSession.setState({ target: 'French', segments });
  await choice('SRT').click();
  await button(tr('exportModal.export')).click();
  // Though the target is French by now, the export goes by the track: the language is es and the
  // text is the Spanish translation, uno.
  await expect.poll(() => synced[1]).toMatchObject({ language_code: 'es', segments: [{ id: 'l0', text: 'uno' }] });
});

test('an export goes on when its page is left: whoever comes back finds it at work, and a failure is told anywhere', async () => {
  // Each save puts its own reject here, so fail ends the latest export. Until it is called, the
  // export stays at work.
  let fail = (_reason: Error) => {};
  const saveAudio = vi.fn(() => new Promise<never>((_, reject) => (fail = reject)));
  bridgeDouble({ files: { saveAudio } });
  openDub(linesOf('one'), { jobId: 'long', tracks: ['es'] });
  const { router } = await showStudio({
    pages: { '/': () => <DubExportPanel disabled={false} />, '/home': () => null },
    frame: () => <Outlet />,
  });
  await page.getByText(tr('exportModal.export_options')).click();
  await button(tr('exportModal.export')).click();
  // Leaving before the save has begun would test nothing, and fail would not be set yet.
  await expect.poll(() => saveAudio).toHaveBeenCalledOnce();
  await router.navigate({ to: '/home' });
  await router.navigate({ to: '/' });
  // The panel was built anew on return, so that it is saving can't have been kept in the panel
  // itself.
  await expect.element(button(tr('common.saving'))).toBeDisabled();

  await router.navigate({ to: '/home' });
  // No export panel is on the page now, so the failure has to be told by a message that belongs to
  // the app. The panel shows it in place after the return.
  fail(new Error('No stick'));
  await expect.element(page.getByText(tr('clone.download_failed', { message: 'No stick' })).first()).toBeVisible();
  await router.navigate({ to: '/' });
  await expect.element(page.getByText('No stick', { exact: true })).toBeVisible();

  await button(tr('exportModal.export')).click();
  // Folds the options this time. The page isn't left, but the place for the failure is hidden, so
  // the message has to appear again.
  await page.getByText(tr('exportModal.export_options')).click();
  await expect.element(page.getByText(tr('common.saving'))).not.toBeVisible();
  fail(new Error('No room'));
  await expect.element(page.getByText(tr('clone.download_failed', { message: 'No room' })).first()).toBeVisible();
});
