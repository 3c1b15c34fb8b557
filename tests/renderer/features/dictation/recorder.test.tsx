/*
 * Runs the dictation window with a real Recorder between two doubles: a host bridge that logs what
 * is asked of it, and stenographers that the test answers by hand. A test presses the shortcut by
 * pushing a capture event, waits until sound was heard, tells partial or final words and then
 * compares the log, the window and the stored history. After a stop the recorder sends 'EOF', and
 * the summary that settles the text is told after that. Log, host and delivery outcome are made
 * anew for each test.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CaptureWidget } from '#page/features/dictation/recorder/capture-widget.tsx';
import { Recorder } from '#page/features/dictation/recorder/recorder.ts';
import { loadTranscriptions } from '#page/lib/dictation/transcription-history.ts';
import { MODEL_LICENCE_REQUIRED_EVENT } from '#page/lib/models/model-licence.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerDictation, newestStenographer, Stenographer, untilHeard } from '#tests/support/page/dictation.ts';

/** What the window asks of the host, in order. */
let asked: unknown[][];
let host: ReturnType<typeof bridgeDouble>;
/**
 * Looked up at each delivery, so a test can make typing fail midway and work again later.
 */
let outcome: () => Promise<'inserted' | 'copied'>;

beforeEach(() => {
  // The history is kept in local storage, and leftovers would spoil the exact lists that the tests
  // expect.
  localStorage.clear();
  answerDictation();
  asked = [];
  outcome = async () => 'inserted';
  // Makes a bridge method that logs its name and arguments before it answers, so a call counts
  // even if its answer fails. The comma in <Answer,> keeps the type parameter from being read as a
  // tag in a TSX file.
  const note =
    <Answer,>(name: string, answer: () => Promise<Answer>) =>
    (...values: unknown[]) => {
      asked.push([name, ...values]);
      return answer();
    };
  // ready gets this without note and so leaves no trace in the log, unlike the other capture
  // calls.
  const nothing = async () => {};
  host = bridgeDouble({
    backend: {
      getStatus: async () => ({ stage: 'ready' }) as never,
      websocketUrl: async (path) => `wss://backend${path}`,
    },
    capture: {
      ready: nothing,
      phase: note('phase', nothing),
      accept: note('accept', nothing),
      deliver: note('deliver', () => outcome()),
      finish: note('finish', nothing),
      cancel: note('cancel', nothing),
      setUp: note('setUp', nothing),
    },
  });
});
afterEach(() => vi.unstubAllGlobals());

const press = (session: number, action = 'start') => host.push('capture:event', { session, action });
/**
 * Goes to the newest stenographer only. A test with two at work has to hold on to the older one
 * itself.
 */
const tell = (final_kind: string, text: string) => newestStenographer().tell({ type: 'final', final_kind, text });
const open = () => render(<CaptureWidget recorder={new Recorder(host.bridge.capture)} />);
/**
 * Keeps the order across names, so deliveries and finishes can be compared as one sequence.
 */
const askedFor = (...names: string[]) => asked.filter(([name]) => names.includes(name as string));
const history = () => loadTranscriptions().map(({ text }) => text);

test('each settled piece is typed in order and kept, and the window goes once the text is out', async () => {
  await open();
  press(5);
  // Comes while session 5 is already under way and is turned away: only 5 is accepted below.
  press(6);
  await untilHeard(2);
  await expect.element(page.getByRole('status')).toHaveTextContent('Listening…');
  tell('utterance', 'Dear Ines.');
  newestStenographer().tell({ type: 'partial', text: 'The proofs' });
  await expect.element(page.getByText('The proofs')).toBeVisible();
  press(5, 'stop');
  // The summary answers this mark, so the test waits for it before telling one.
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  // The summary repeats the whole text. 'Dear Ines.' is already typed as piece 0, so only ' The
  // proofs arrived.', with its blank in front, follows as piece 1.
  tell('summary', 'Dear Ines. The proofs arrived.');
  await expect.poll(() => askedFor('finish')).toEqual([['finish', 5]]);
  expect(askedFor('accept', 'deliver')).toEqual([
    ['accept', 5],
    ['deliver', 5, 0, 'Dear Ines.'],
    ['deliver', 5, 1, ' The proofs arrived.'],
  ]);
  // An entry is name, session, phase; the two gaps skip the first two.
  expect(askedFor('phase').map(([, , phase]) => phase)).toEqual(['starting', 'recording', 'transcribing', 'done']);
  expect(history()).toEqual(['Dear Ines. The proofs arrived.']);
});

test('when nothing can be typed any more, the words still stand in the window and the history, and the next try works', async () => {
  await open();
  outcome = () => Promise.reject(new Error('Native output helper exited'));
  press(5);
  await untilHeard(2);
  tell('utterance', 'One.');
  await expect.element(page.getByRole('status')).toHaveTextContent('Something went wrong');
  // Nobody pressed stop: after the failed delivery the recorder ends the recording by itself and
  // still waits for the summary.
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  tell('summary', 'One. Two.');
  await expect.element(page.getByText('One. Two.')).toBeVisible();
  // The phase names the step that failed, 'typing', and not the message of the error.
  expect(askedFor('phase').at(-1)).toEqual(['phase', 5, 'error', 'typing']);
  expect(history()).toEqual(['One. Two.']);

  outcome = async () => 'inserted';
  press(7);
  // Until the second one is open, newestStenographer still means the one of session 5.
  await expect.poll(() => Stenographer.opened.length).toBe(2);
  await untilHeard(2);
  tell('utterance', 'Three.');
  // Pieces are counted from 0 again in each session.
  await expect.poll(() => askedFor('deliver').at(-1)).toEqual(['deliver', 7, 0, 'Three.']);
  press(7, 'stop');
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  tell('summary', 'Three.');
  // Session 5 is finished as well, although its words could not be typed.
  await expect
    .poll(() => askedFor('finish'))
    .toEqual([
      ['finish', 5],
      ['finish', 7],
    ]);

  press(8);
  // While session 8 runs, Escape cancels it by its number. The second Escape finds no session and
  // sends null.
  await userEvent.keyboard('{Escape}');
  expect(asked.at(-1)).toEqual(['cancel', 8]);
  await userEvent.keyboard('{Escape}');
  expect(asked.at(-1)).toEqual(['cancel', null]);
});

test('diagnostics learn why the microphone could not be opened', async () => {
  await open();
  // Only the next request for the microphone fails. The second argument is the name of the
  // exception, and that name is what the phase passes on.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  press(5);
  await expect.poll(() => askedFor('phase').at(-1)).toEqual(['phase', 5, 'error', 'microphone NotAllowedError']);
});

test('why no dictation could begin stands in the window until it is closed or one begins', async () => {
  await open();
  // A refusal carries no session, since none has begun.
  host.push('capture:event', { action: 'refuse', error: 'No display' });
  await expect.element(page.getByRole('status')).toHaveTextContent('Dictation did not work');
  await expect.element(page.getByText('No display')).toBeVisible();
  press(5);
  await untilHeard(1);
  await expect.element(page.getByText('No display')).not.toBeInTheDocument();
});

test('with a full history the words are typed all the same, and the window says why they aren’t kept', async () => {
  await open();
  press(5);
  await untilHeard(2);
  // Fails each write to storage as a full one would. It starts only once the recording runs and
  // sits on the prototype, so it has to be taken back before the test ends.
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  tell('utterance', 'One.');
  press(5, 'stop');
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  tell('summary', 'One.');
  write.mockRestore();
  await expect.element(page.getByText('there is no room')).toBeVisible();
  await expect.element(page.getByRole('status')).toHaveTextContent('No room to keep the text');
  // The words were typed, but finish has not been asked for: the window stays to show its message.
  expect(askedFor('deliver', 'finish')).toEqual([['deliver', 5, 0, 'One.']]);
});

test('missed words are listened to once more from the window, which says what a stopped backend needs', async () => {
  await open();
  press(5);
  await untilHeard(30);
  newestStenographer().tell({ type: 'missed', start: 0.1, end: 0.3 });
  tell('utterance', 'Two.');
  press(5, 'stop');
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  // Nothing new comes with this summary, and with words reported missed the session stays open
  // instead of finishing.
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: 'Two.', model_silent: true });
  await expect.element(page.getByRole('status')).toHaveTextContent('Some words are missing');
  // Plays the kept recording to a second stenographer; no new press is needed.
  await page.getByRole('button', { name: 'Transcribe again' }).click();
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  await expect.poll(() => Stenographer.opened.length).toBe(2);
  tell('summary', 'One.');
  // The retry belongs to the same session, so its words go on as piece 1 behind 'Two.', and finish
  // comes once, after both.
  await expect
    .poll(() => askedFor('deliver', 'finish'))
    .toEqual([
      ['deliver', 5, 0, 'Two.'],
      ['deliver', 5, 1, ' One.'],
      ['finish', 5],
    ]);

  // A crash with no dictation under way shows only at the next press, whose window then says what
  // to do.
  host.push('backend:status', { stage: 'crashed', port: 3900, logTail: [] } as never);
  press(6);
  await expect.element(page.getByText('Press “Retry”')).toBeVisible();
  press(6, 'cancel');
});

test('words that never settled are kept until another try brings them whole', async () => {
  await open();
  press(5);
  await untilHeard(5);
  tell('utterance', 'Dear Ines,');
  newestStenographer().tell({ type: 'partial', text: 'the proofs' });
  newestStenographer().tell({ type: 'error' });
  const again = page.getByRole('button', { name: 'Transcribe again' });
  await expect.element(again).toBeVisible();
  // The settled piece and the unsettled words are kept together, joined by a blank.
  expect(history()).toEqual(['Dear Ines, the proofs']);
  await again.click();
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  // The retry brings only what had not settled. It is joined to 'Dear Ines,' and replaces the kept
  // entry, so the history still has one line.
  tell('summary', 'the proofs arrived.');
  await expect.poll(history).toEqual(['Dear Ines, the proofs arrived.']);
});

test('without a model the window calls the words a draft, and says which speech gets none and leads to the models', async () => {
  await open();
  press(5);
  await untilHeard(2);
  newestStenographer().tell({ type: 'partial', text: 'dear ines', rough: true });
  await expect.element(page.getByText('rough draft')).toBeVisible();
  // The same silent summary as with a model, but rough as well, which adds the hint about clear
  // English.
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: '', model_silent: true, rough: true });
  await expect.element(page.getByRole('status')).toHaveTextContent('Some words are missing');
  await expect.element(page.getByText('only clear English is understood')).toBeVisible();
  await page.getByRole('button', { name: 'Set up' }).click();
  expect(askedFor('setUp')).toHaveLength(1);
});

test('terms that a model needs are asked for in the studio, and the words wait until then', async () => {
  // Plays the studio's part. A channel does not receive what it posts itself, so the test needs
  // one of its own.
  const studio = new BroadcastChannel(MODEL_LICENCE_REQUIRED_EVENT);
  onTestFinished(() => studio.close());
  // Listens before the error is told, because a channel keeps no messages for late listeners.
  const asks = new Promise<MessageEvent<unknown>>((resolve) => (studio.onmessage = resolve));
  await open();
  press(5);
  await untilHeard(2);
  const models = [{ repo_id: 'hub/small', fingerprint: 'a1' }];
  newestStenographer().tell({ type: 'error', code: 'model_licence_required', models });
  await expect.element(page.getByRole('status')).toHaveTextContent('A licence needs your consent');
  expect((await asks).data).toEqual(models);
  await expect.element(page.getByRole('button', { name: 'Transcribe again' })).toBeVisible();
});

test('whoever quits while the backend is gone waits for no last words, and keeps what was said', async () => {
  await open();
  press(5);
  await untilHeard(5);
  newestStenographer().tell({ type: 'partial', text: 'Could we' });
  newestStenographer().cut();
  host.push('backend:status', { stage: 'crashed', port: 3900, logTail: [] } as never);
  // 'end' is the press of somebody who quits. With the connection cut and the backend crashed no
  // summary can come, so the session finishes at once with the partial words.
  press(5, 'end');
  await expect.poll(() => askedFor('finish')).toEqual([['finish', 5]]);
  expect(history()).toEqual(['Could we']);
});

test('somebody who speaks on is heard while the last words are still written down, and the texts keep their order', async () => {
  await open();
  press(5);
  await untilHeard(2);
  press(5, 'stop');
  // Held on to because newestStenographer means session 6 further down, while this one still owes
  // its summary.
  const first = newestStenographer();
  await expect.poll(() => first.heard.at(-1)).toBe('EOF');
  // Accepted this time, because session 5 is no longer recording and only waits for its text.
  press(6);
  await expect.element(page.getByRole('status')).toHaveTextContent('Listening…');
  await untilHeard(2);
  tell('utterance', 'Two.');
  press(6, 'stop');
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  tell('summary', 'Two.');
  // Session 6 was settled first, yet its text is held back until the words of session 5 are out.
  first.tell({ type: 'final', final_kind: 'summary', text: 'One.' });
  await expect
    .poll(() => askedFor('deliver', 'finish'))
    .toEqual([
      ['deliver', 5, 0, 'One.'],
      ['finish', 5],
      ['deliver', 6, 0, 'Two.'],
      ['finish', 6],
    ]);
  expect(history()).toEqual(['One.', 'Two.']);
});

test('the next press keeps what could not be written down before, and its window offers it', async () => {
  await open();
  press(5);
  await untilHeard(5);
  newestStenographer().tell({ type: 'error' });
  await expect.element(page.getByRole('button', { name: 'Transcribe again' })).toBeVisible();
  // Session 5 failed before any word was told, so its recording is all there is of it; this press
  // must not drop it.
  press(6);
  await expect.element(page.getByRole('status')).toHaveTextContent('Listening…');
  newestStenographer().tell({ type: 'error' });
  await page.getByRole('button', { name: 'Transcribe again' }).click();
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  // The retry covers both recordings, so one summary brings the words of both.
  tell('summary', 'One. Two.');
  // The joined text goes out under session 6, and session 5 delivers nothing of its own.
  await expect.poll(() => askedFor('deliver')).toEqual([['deliver', 6, 0, 'One. Two.']]);
});
