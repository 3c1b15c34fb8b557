/*
 * Drives LiveDictation from the microphone to the finished text against a double of the
 * transcribing socket. The double notes each piece of sound in `heard`, followed by "EOF" when the
 * last words are asked for, and the tests answer with the messages a backend would send. Words are
 * either settled, and handed to the callback, or provisional. Sound that got no words is kept in
 * Unheard, beyond one dictation and even the page, so that it can be sent again. Most tests follow
 * one order: record, wait for sound, stop, wait for "EOF", answer.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { subscribeBackendStatus } from '#page/lib/backend/status.ts';
import { keepDictation } from '#page/lib/dictation/keep-dictation.ts';
import { LiveDictation } from '#page/lib/dictation/live/live-dictation.ts';
import { soundOf, Unheard } from '#page/lib/dictation/live/unheard.ts';
import { loadTranscriptions } from '#page/lib/dictation/transcription-history.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import {
  answerDictation,
  newestStenographer,
  soundHeard,
  Stenographer,
  untilHeard,
} from '#tests/support/page/dictation.ts';

afterEach(() => {
  localStorage.clear();
  // Unwritten sound outlasts a dictation by design, so it has to be dropped here, or the next test
  // would be told of a missed sentence.
  Unheard.sinceLastTime().drop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Returns only once sound is being recorded; a failed start shows up here and not in some later
 * wait.
 */
async function record(onResult: Parameters<LiveDictation['start']>[0] = () => {}) {
  const dictation = new LiveDictation();
  await dictation.start(onResult);
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'recording' });
  return dictation;
}

/**
 * Settles one piece while the dictation goes on. A summary, by contrast, answers "EOF" and ends
 * it.
 */
const utterance = (text: string) => newestStenographer().tell({ type: 'final', final_kind: 'utterance', text });
const summary = (text: string) => newestStenographer().tell({ type: 'final', final_kind: 'summary', text });
/**
 * Has to come before a summary: "EOF" shows that the sound is all sent and an answer to the whole
 * is expected.
 */
const untilAsked = () => expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');

test('what is said becomes text piece by piece, and each piece is handed over once', async () => {
  answerDictation();
  const results: string[] = [];
  // Calls with a second argument carry words that haven't settled. They are left out, so that the
  // list shows only what is handed over for good.
  const dictation = await record(({ refined_text, text }, state) => {
    if (!state) results.push(refined_text ?? text ?? '');
  });
  await untilHeard(3);
  expect(newestStenographer().url).toMatch(/\/ws\/transcribe\?page_language=en&model=small&pcm=1&sr=16000$/);
  // One piece is 20 ms of sound: at 16,000 samples a second that is 320 samples of two bytes each.
  // The counts of pieces further down rest on this, 50 to a second.
  expect(soundHeard(newestStenographer())[0]?.byteLength).toBe(640);

  newestStenographer().tell({ type: 'status', stage: 'loading' });
  expect(dictation.getSnapshot().modelStage).toBe('loading');
  newestStenographer().tell({ type: 'status', stage: 'ready' });
  utterance('Dear Ines.');
  newestStenographer().tell({ type: 'partial', text: 'The pro' });
  // `settled` is the length of the text that won't change any more: "Dear Ines." has 10
  // characters, and the partial words come after it.
  expect(dictation.getSnapshot()).toMatchObject({ text: 'Dear Ines. The pro', settled: 10, modelStage: undefined });

  dictation.pause();
  const quiet = soundHeard(newestStenographer()).length;
  // Time for five pieces, were the microphone still being listened to.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(soundHeard(newestStenographer())).toHaveLength(quiet);
  void dictation.stop();
  await untilAsked();
  summary('Dear Ines. The proofs arrived.');
  // The summary repeats the whole dictation, but its first sentence was handed over already, so
  // only the rest follows.
  expect(results).toEqual(['Dear Ines.', 'The proofs arrived.']);
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'done', text: 'Dear Ines. The proofs arrived.' });
  expect(newestStenographer().closed).toBe(true);
});

test('a broken connection costs no word: what had not settled is sent again, and the dictation goes on', async () => {
  answerDictation();
  const results: (string | undefined)[] = [];
  const dictation = await record(({ text }) => results.push(text));
  const first = newestStenographer();
  await untilHeard(60);
  // The segment ends at 0.2 s, which is 10 pieces of 20 ms. Those are settled, and all from the
  // eleventh on has to be sent again.
  first.tell({ type: 'final', final_kind: 'utterance', text: 'One.', segments: [{ start: 0.1, end: 0.2 }] });
  const unsettled = soundHeard(first).slice(10);
  first.cut();
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'recording', reconnecting: true, text: 'One.' });
  await expect.poll(() => newestStenographer() !== first && newestStenographer().heard.length).toBeGreaterThan(60);
  // The unsettled sound comes first and in its old order, before anything recorded since the
  // break.
  expect(soundHeard(newestStenographer()).slice(0, unsettled.length)).toEqual(unsettled);
  void dictation.stop();
  await untilAsked();
  // The new connection knows only the sound it was sent, so its summary holds just the new words,
  // and they are added to the text from before.
  summary('Two.');
  expect(results).toEqual(['One.', 'Two.']);
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'done', text: 'One. Two.' });
});

test('a backend that has crashed is started again for whoever begins to speak', async () => {
  answerDictation();
  // The double answers a restart by reporting the backend as ready, which the start of the
  // dictation is waiting for.
  const host = bridgeDouble({ backend: { restart: async () => host.push('backend:status', { stage: 'ready' }) } });
  // The crash is noticed only while somebody follows the status. The subscription ends with the
  // test.
  onTestFinished(subscribeBackendStatus(() => {}));
  host.push('backend:status', { stage: 'crashed' });
  (await record()).cancel();
});

test('a slow connection gets what has gathered bit by bit, and one that has stalled is given up', async () => {
  answerDictation();
  const dictation = await record();
  await untilHeard(3);
  const slow = newestStenographer();
  // 262,144 bytes waiting in the socket, about eight seconds of sound at 32,000 bytes a second.
  // While so much is unsent, nothing more is put in.
  slow.bufferedAmount = 2 ** 18;
  const taken = slow.heard.length;
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(slow.heard).toHaveLength(taken);
  // The connection has caught up: what gathered meanwhile goes out, and recording has lost nothing
  // by the wait.
  slow.bufferedAmount = 0;
  await untilHeard(taken + 8);
  slow.bufferedAmount = 2 ** 18;
  const now = performance.now();
  // Moves the clock eleven seconds on while the buffer stays full, so the connection looks stalled
  // without the test having to wait.
  vi.spyOn(performance, 'now').mockReturnValue(now + 11_000);
  await expect.poll(() => slow.closed).toBe(true);
  dictation.cancel();
});

test('the last words are waited for while the connection is away', async () => {
  answerDictation();
  const dictation = await record();
  await untilHeard(2);
  // Faked only now, because recording and the first pieces need real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  Stenographer.refuses = true;
  newestStenographer().cut();
  void dictation.stop();
  // Twenty seconds of failed attempts don't end the dictation; it still counts as transcribing,
  // and its sound is kept.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'transcribing', reconnecting: true });
  Stenographer.refuses = false;
  // Long enough for the next attempt, which sends the sound and asks for the last words again.
  await vi.advanceTimersByTimeAsync(2000);
  expect(newestStenographer().heard.at(-1)).toBe('EOF');
  summary('One.');
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'done', text: 'One.' });
});

test('a sentence that was missed among others is told, and its sound alone is listened to once more', async () => {
  answerDictation();
  const results: (string | undefined)[] = [];
  const dictation = await record(({ text }) => results.push(text));
  const first = newestStenographer();
  await untilHeard(60);
  // The backend heard speech from 0.4 to 0.6 s but has no words for it. The dictation goes on, and
  // it is told only at the end.
  first.tell({ type: 'missed', start: 0.4, end: 0.6 });
  utterance('Two.');
  void dictation.stop();
  await untilAsked();
  first.tell({ type: 'final', final_kind: 'summary', text: 'Two.', model_silent: true });
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'error', issue: 'missed', retryable: true, text: 'Two.' });

  await dictation.retry();
  // The gap is pieces 20 to 30. They are sent with 15 more on either side, 0.3 s each, so the
  // retry hears 0.1 to 0.9 s, slice(5, 45), and nothing else.
  expect(newestStenographer().heard).toEqual([...soundHeard(first).slice(5, 45), 'EOF']);
  summary('One.');
  // Only the new words are handed over, and they go to the end of the text, although they were
  // spoken first.
  expect(results).toEqual(['Two.', 'One.']);
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'done', text: 'Two. One.' });
});

test('without room for the history or with the microphone gone, the rest is still written down before it is told', async () => {
  answerDictation();
  const results: (string | undefined)[] = [];
  const full = await record(({ text }) => {
    results.push(text);
    // What a full storage throws when the words are to be kept. The callback's failure must not
    // stop the recording, or the rest would be lost as well.
    throw new DOMException('', 'QuotaExceededError');
  });
  utterance('One.');
  expect(full.getSnapshot().stage).toBe('recording');
  void full.stop();
  await untilAsked();
  summary('One. Two.');
  expect(results).toEqual(['One.', 'Two.']);
  expect(full.getSnapshot()).toMatchObject({ stage: 'error', issue: 'storage', text: 'One. Two.' });

  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // Reports the newest stream's track as ended, as a browser does when the device goes away. The
  // spy passes calls through and serves only to get at that stream.
  const unplug = async () => {
    const stream = (await open.mock.results.at(-1)!.value) as MediaStream;
    stream.getAudioTracks()[0]!.dispatchEvent(new Event('ended'));
  };
  const unplugged = await record(({ text }) => results.push(text));
  await unplug();
  // Nobody called stop: losing the microphone asks for the last words by itself.
  await untilAsked();
  summary('Three.');
  expect(results.at(-1)).toBe('Three.');
  expect(unplugged.getSnapshot()).toMatchObject({ stage: 'error', issue: 'microphone', text: 'Three.' });
  await unplugged.start(() => {});
  await unplug();
  // An empty answer alone would be told as a failed transcription. The lost microphone is the
  // better explanation and takes precedence.
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: '', model_silent: true });
  expect(unplugged.getSnapshot()).toMatchObject({ stage: 'error', issue: 'microphone' });
  await unplugged.start(() => {});
  expect(unplugged.getSnapshot()).toMatchObject({ stage: 'recording', text: '' });
  unplugged.cancel();

  // Words that stand nowhere else matter more than the microphone.
  const both = await record(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  utterance('One.');
  await unplug();
  await untilAsked();
  summary('One.');
  expect(both.getSnapshot()).toMatchObject({ stage: 'error', issue: 'storage', text: 'One.' });
});

test('what is said after letting go is not heard, however slow the start is', async () => {
  answerDictation();
  const { promise: answered, resolve: answer } = Promise.withResolvers<void>();
  const ask = window.fetch;
  // Holds back all requests until `answer` is called, so the dictation is let go of while it is
  // still starting.
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => answered.then(() => ask(...request)));
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const dictation = new LiveDictation();
  const started = dictation.start(() => {});
  // The microphone is open before the backend has answered, so the first words aren't lost to a
  // slow start.
  await expect.poll(() => dictation.getLevel()).toBeGreaterThan(0);
  // Closes the microphone at once, even though there is no connection yet. What was recorded up to
  // here is sent when the start gets through.
  await dictation.stop();
  expect(dictation.getSnapshot().stage).toBe('transcribing');
  const stream = (await open.mock.results[0]!.value) as MediaStream;
  expect(stream.getAudioTracks()[0]?.readyState).toBe('ended');
  answer();
  await started;
  await untilAsked();
  expect(soundHeard(newestStenographer()).length).toBeGreaterThan(0);
  summary('One.');
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'done', text: 'One.' });
});

test('what a dictation could not write down waits through the next ones, until it has words or is dismissed', async () => {
  answerDictation();
  const results: (string | undefined)[] = [];
  const dictation = await record();
  await untilHeard(5);
  const lost = soundHeard(newestStenographer());
  // Ends the dictation without words, and its sound is kept as unheard.
  newestStenographer().tell({ type: 'error' });
  // Said anew by the next one, which nobody has to be reminded of.
  await dictation.start(() => {});
  await untilHeard(5);
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: '', model_silent: true });
  await dictation.start(({ text }) => results.push(text));
  void dictation.stop();
  await untilAsked();
  summary('Two.');
  // This dictation itself went well. The issue is the sound still waiting from the first one.
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'error', issue: 'missed', retryable: true, text: 'Two.' });
  await dictation.retry();
  // Just the first dictation's sound. The second one was found silent and had shown no words, so
  // it isn't sent along.
  expect(newestStenographer().heard).toEqual([...lost, 'EOF']);
  newestStenographer().tell({ type: 'error' });
  await dictation.retry();
  // The retry before this failed, and the same sound is still complete: it is given up only for
  // words or when somebody dismisses it.
  expect(newestStenographer().heard).toEqual([...lost, 'EOF']);
  summary('One.');
  expect(results).toEqual(['Two.', 'One.']);
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'done', text: 'Two. One.' });
});

test('words that showed and never settled stay as a draft, and their sound waits for others, also after a restart', async () => {
  answerDictation();
  // The model's answer to sound in which it found no speech.
  const nothing = { type: 'final', final_kind: 'summary', text: '', model_silent: true };
  const texts = () => loadTranscriptions().map(({ text, unsettled }) => [text, unsettled]);
  const dictation = await record(keepDictation());
  await untilHeard(60);
  utterance('Dear Ines.');
  const first = newestStenographer();
  // Words are shown, then the backend reports the stretch as missed and withdraws them. They stay
  // in the text, but outside `settled`, which remains at 10.
  first.tell({ type: 'partial', text: 'the poofs arrived' });
  first.tell({ type: 'missed', start: 0.4, end: 0.6 });
  first.tell({ type: 'partial', text: '' });
  expect(dictation.getSnapshot()).toMatchObject({ text: 'Dear Ines. the poofs arrived', settled: 10 });
  utterance('Bye.');
  summary('Dear Ines. Bye.');
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'error', issue: 'missed', retryable: true });
  // The unsettled words stand after the settled ones, also after "Bye.", which was spoken later,
  // and are noted once more separately so that they can be replaced.
  const draft = ['Dear Ines. Bye. the poofs arrived', 'the poofs arrived'];
  expect(texts()).toEqual([draft]);

  // All of it this time, and the next one shows nothing.
  await dictation.start(keepDictation());
  // Words that showed and then came to nothing make a draft of their own, with no settled text.
  // The next dictation shows none and leaves no entry.
  newestStenographer().tell({ type: 'partial', text: 'kind' });
  await untilHeard(5);
  newestStenographer().tell(nothing);
  await dictation.start(keepDictation());
  await untilHeard(5);
  newestStenographer().tell(nothing);
  expect(texts()).toEqual([['kind', 'kind'], draft]);

  // Who puts away another message doesn't mean it.
  answerDictation({ enabled: false });
  await dictation.start(keepDictation());
  // The message put away here is that dictation is off. The sound kept from before has to survive
  // that.
  dictation.cancel();
  answerDictation();
  // Reads what is stored, as a page does after a restart, with a new LiveDictation that knows
  // nothing of the earlier ones.
  const unheard = Unheard.sinceLastTime();
  const later = new LiveDictation(unheard);
  later.admitUnheard('idle');
  expect(later.getSnapshot()).toMatchObject({ stage: 'error', issue: 'missed', retryable: true });
  // The draft's id makes the words go into the existing entry instead of a new one.
  await later.retry(keepDictation({}, unheard.draft));
  // The oldest sound comes first, again with 0.3 s on either side of the gap from 0.4 to 0.6 s.
  expect(soundHeard(newestStenographer()).slice(0, 40)).toEqual(soundHeard(first).slice(5, 45));
  newestStenographer().tell({ type: 'error' });
  expect(texts()).toEqual([['kind', 'kind'], draft]);
  await later.retry();
  // Dismissed in the middle of a retry, which stops the attempt only: the sound can be admitted
  // and sent once more.
  later.cancel();
  later.admitUnheard('idle');
  await later.retry();
  summary('The proofs arrived. Kind regards.');
  // The new words replace the unsettled ones in the first draft, and the second draft, whose sound
  // was answered along with it, is gone.
  expect(texts()).toEqual([['Dear Ines. Bye. The proofs arrived. Kind regards.', undefined]]);
  expect(Unheard.sinceLastTime().isEmpty).toBe(true);
});

test('whatever ends the page in mid-sentence, the words that showed stand as a draft, and their sound waits', async () => {
  answerDictation();
  const texts = () => loadTranscriptions().map(({ text, unsettled }) => [text, unsettled]);
  // Looks for sound of pages that ended while dictating, as a page opened afterwards would.
  const cutOff = async () => {
    const unheard = new Unheard();
    await unheard.addCutOff();
    return unheard;
  };
  const dictation = await record(keepDictation());
  await untilHeard(5);
  const say = (text: string) => newestStenographer().tell({ type: 'partial', text });
  say('Dear');
  // Polled, because a draft is not written at the moment its words appear.
  await expect.poll(texts).toEqual([['Dear', 'Dear']]);
  say('Dear Ines');
  await expect.poll(texts).toEqual([['Dear Ines', 'Dear Ines']]);
  // This page is alive and holds its lock, so its running dictation isn't mistaken for one that
  // was cut off.
  expect((await cutOff()).isEmpty).toBe(true);

  // A page that has ended holds no locks.
  vi.spyOn(navigator.locks, 'query').mockResolvedValue({ held: [] });
  utterance('Dear Ines.');
  // The utterance names no segments, so it isn't known where its words end. The last 25 pieces,
  // half a second, are kept in case the next words began there.
  const settled = soundHeard(newestStenographer()).length - 25;
  expect(texts()).toEqual([['Dear Ines.', undefined]]);
  // Everything that showed has settled, so there is nothing to take up again although sound is
  // still coming in.
  expect((await cutOff()).isEmpty).toBe(true);
  say('the proofs');
  await expect.poll(texts, { timeout: 3000 }).toEqual([['Dear Ines. the proofs', 'the proofs']]);
  say('the proofs arrived');
  await expect.poll(texts, { timeout: 3000 }).toEqual([['Dear Ines. the proofs arrived', 'the proofs arrived']]);
  const left = await cutOff();
  // Ties the sound to the newest entry of the history, so that a retry can complete that very
  // draft.
  expect(left.draft).toBe(loadTranscriptions()[0]!.id);
  const sound = await soundOf(left.take());
  expect(sound.length).toBeGreaterThan(50);
  // An unbroken run from the piece worked out above. Its length is taken from the result, since
  // the newest sound may not have been stored yet.
  expect(sound).toEqual(soundHeard(newestStenographer()).slice(settled, settled + sound.length));
  dictation.cancel();
  // Cancelling takes away the provisional words but leaves what had settled.
  expect(texts()).toEqual([['Dear Ines.', undefined]]);
});

test('each way to fail has its name, and the microphone is free afterwards', async () => {
  // A new dictation for each way to fail, so that no issue is left over from the one before.
  const issueOf = async () => {
    const dictation = new LiveDictation();
    await dictation.start(() => {});
    return dictation.getSnapshot().issue;
  };
  answerDictation({ enabled: false });
  expect(await issueOf()).toBe('off');
  answerDictation({ model_id: 'gone' });
  expect(await issueOf()).toBe('model');
  answerDictation();
  Stenographer.refuses = true;
  // Placed after the first two failures, so results[0] is the stream of the refused connection.
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  expect(await issueOf()).toBe('connection');
  const stream = (await open.mock.results[0]!.value) as MediaStream;
  expect(stream.getAudioTracks()[0]?.readyState).toBe('ended');
  open.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  expect(await issueOf()).toBe('microphone');

  Stenographer.refuses = false;
  const dictation = await record();
  await untilHeard(2);
  const sound = soundHeard(newestStenographer());
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: '', model_silent: true });
  // No words at all makes this a failed transcription; with other words in the text the same
  // silence is told as "missed". The retry then sends all of the sound.
  expect(dictation.getSnapshot()).toMatchObject({ stage: 'error', issue: 'transcription', text: '' });
  await dictation.retry();
  expect(newestStenographer().heard).toEqual([...sound, 'EOF']);
  dictation.cancel();
});
