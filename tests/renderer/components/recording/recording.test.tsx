/*
 * Records from the browser's microphone through a small host component and follows the sound to
 * the callback that receives the file. The cleaning route is faked, so a test decides whether the
 * cleaned file comes back, is refused, holds no sound or arrives late. The host also shows the
 * state of the hook as text, which the tests poll to know that enough has been recorded.
 * Recordings are kept per place, so one that was left can be picked up by a later mount. The busy
 * store and the count of app work are shared, and must be free again after each recording.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { InputLevel } from '#page/components/recording/input-level.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { useRecording } from '#page/components/recording/use-recording.ts';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { writeWav } from '#page/lib/audio/write-wav.ts';
import type { RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import { levelOf } from '#page/lib/recording/input-level.ts';
import { recordingBusyStore } from '#page/lib/voices/reference-clip.ts';
import { tr } from '#page/i18n/index.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function showRecorder(place: RecordingPlace = { draft: 'recorded-clip' }) {
  // These two live outside the component, so they outlast its renders and can still be read after
  // it is gone.
  const files: File[] = [];
  let loudest = 0;
  function Recorder() {
    const recording = useRecording((file) => void files.push(file), true, place);
    const { isRecording, isStarting, isCleaning, seconds, level } = recording;
    // Level is a passing value, so the highest one seen in a render is kept for the test to look
    // at afterwards.
    loudest = Math.max(loudest, level);
    // An output element has the role status, through which the tests read the seconds. While it
    // says "starting" or "cleaning", Number gives NaN, which is not greater than anything, so a
    // poll simply waits.
    return (
      <>
        <RecordingInputs recording={recording} />
        <button onClick={isRecording ? recording.stop : recording.start}>{isRecording ? 'Stop' : 'Record'}</button>
        <output>{isStarting ? 'starting' : isCleaning ? 'cleaning' : seconds}</output>
      </>
    );
  }
  // Leaving takes away the recorder but not the toaster, so a notice given on the way out can
  // still be seen.
  const shown = (recorder: boolean) => (
    <KitProvider>
      {recorder && <Recorder />}
      <Toaster />
    </KitProvider>
  );
  const screen = await render(shown(true));
  const button = (name: string) => screen.getByRole('button', { name, exact: true });
  return { screen, files, loudest: () => loudest, button, leave: () => screen.rerender(shown(false)) };
}

test('a recording comes back without noise, and as it is when that fails or leaves no sound', async () => {
  // One second of sound data, 8000 samples at 8000 per second, with the file name in the header
  // from which the hook takes it.
  const clean = { body: writeWav(new Float32Array(8000), 8000), headers: { 'X-Clean-Filename': 'spoken.wav' } };
  // Used in this order by the three rounds below: a cleaned file, a refusal, and an answer that
  // succeeds but holds no usable sound.
  const answers = [clean, { status: 409, body: { detail: 'No denoiser' } }, { body: new Blob(['RIFF']) }];
  const made = answerRequests({
    'POST /clean-audio': async (request) => {
      const sent = (await request.formData()).get('audio') as File;
      expect([sent.name, sent.size > 1000]).toEqual(['recording.webm', true]);
      return answers.shift()!;
    },
  });
  const { screen, files, loudest, button } = await showRecorder();
  // The files add up over the rounds, so each list is the one before it plus one. From the second
  // round on, the raw recording comes back under its own name.
  for (const names of [
    ['spoken.wav'],
    ['spoken.wav', 'recording.webm'],
    ['spoken.wav', 'recording.webm', 'recording.webm'],
  ]) {
    await button('Record').click();
    await expect.poll(() => Number(screen.getByRole('status').first().element().textContent)).toBeGreaterThan(1);
    // Read while recording: the busy mark is set and exactly one piece of app work is counted.
    expect([recordingBusyStore.getState(), activeAppWorkCount()]).toEqual([true, 1]);
    await button('Stop').click();
    await expect.poll(() => files.map(({ name }) => name)).toEqual(names);
    const notice = tr(names.length === 1 ? 'recording.cleaned_loaded' : 'recording.loaded_raw');
    await expect.element(screen.getByText(notice).first()).toBeVisible();
  }
  expect(loudest()).toBeGreaterThan(0.025);
  // One cleaning request per recording, even when it failed, and nothing left marked as busy.
  expect([made.length, recordingBusyStore.getState(), activeAppWorkCount()]).toEqual([3, false, 0]);
});

test('what cannot be recorded is said, and nothing is kept', async () => {
  const made = answerRequests({});
  const { screen, files, button } = await showRecorder();
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // The name of the exception picks the sentence. An error of another kind falls back to its own
  // message.
  for (const [failure, sentence] of [
    [new DOMException('', 'NotAllowedError'), /not allowed to use the microphone/],
    [new DOMException('', 'OverconstrainedError'), /No microphone found/],
    [new DOMException('', 'NotReadableError'), /Another program is using/],
    [new Error('The cable is gone'), /could not start: The cable is gone/],
  ] as const) {
    opened.mockRejectedValueOnce(failure);
    await button('Record').click();
    await expect.element(screen.getByText(sentence).first()).toBeVisible();
  }
  const tracks: MediaStreamTrack[] = [];
  // A live stream without a microphone. Its tracks are kept aside to check that they are released.
  opened.mockImplementationOnce(async () => {
    const context = new AudioContext();
    const { stream } = context.createMediaStreamDestination();
    tracks.push(...stream.getTracks());
    return stream;
  });
  // Makes each blob claim 999 bytes, so the recording counts as too short whatever it holds.
  vi.spyOn(Blob.prototype, 'size', 'get').mockReturnValue(999);
  await button('Record').click();
  await button('Stop').click();
  await expect.element(screen.getByText(/recording is too short/).first()).toBeVisible();
  // A discarded recording is neither handed on nor sent for cleaning, and its track is ended so
  // that the microphone does not stay open.
  expect([files, made, tracks.map(({ readyState }) => readyState)]).toEqual([[], [], ['ended']]);
});

test('a recording whose microphone is pulled out says why it ended, and is kept', async () => {
  answerRequests({ 'POST /clean-audio': { status: 409, body: { detail: 'No denoiser' } } });
  const { screen, files, button } = await showRecorder();
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  await button('Record').click();
  await expect.poll(() => Number(screen.getByRole('status').first().element().textContent)).toBeGreaterThan(1);
  // The spy returns the promise that the recorder itself waited for, so this is the very stream
  // being recorded.
  const stream = (await opened.mock.results[0]!.value) as MediaStream;
  for (const track of stream.getTracks()) {
    track.stop();
    // Calling stop from a script does not fire this event, so it is sent by hand as the browser
    // does when a device goes away.
    track.dispatchEvent(new Event('ended'));
  }
  await expect.element(screen.getByText(tr('recording.mic_lost'))).toBeVisible();
  await expect.poll(() => files).toHaveLength(1);
});

test('a recording whose page is left while it records or cleans waits there, also while another voice’s is made', async () => {
  const sizes: number[] = [];
  // Holds the answer to the first cleaning open until the test resolves it. Later requests are
  // refused at once.
  const late = Promise.withResolvers<{ body: Blob }>();
  answerRequests({
    'POST /clean-audio': async (request) => {
      sizes.push(((await request.formData()).get('audio') as File).size);
      return sizes.length === 1 ? late.promise : { status: 409, body: { detail: 'No denoiser' } };
    },
  });
  async function recordAndLeave(place: RecordingPlace) {
    const { screen, button, leave } = await showRecorder(place);
    await button('Record').click();
    await expect.poll(() => Number(screen.getByRole('status').first().element().textContent)).toBeGreaterThan(1.5);
    await leave();
    // The page is gone, so its recording must not keep the rest of the app locked.
    await expect.poll(() => [recordingBusyStore.getState(), activeAppWorkCount()]).toEqual([false, 0]);
    await expect.element(screen.getByText(tr('recording.left'))).toBeVisible();
    await screen.unmount();
  }
  const place = { draft: 'recorded-replacement/ada' } as const;
  await recordAndLeave(place);
  await recordAndLeave({ draft: 'recorded-replacement/ben' });

  // Nothing was recorded for this place. It stays mounted while another recording is kept, to show
  // that it receives nothing from there.
  const other = await showRecorder({ draft: 'recorded-replacement/eve' });
  const back = await showRecorder(place);
  // Waits until the cleaning for the first place has been asked for, so that the page is left in
  // the middle of it.
  await expect.poll(() => sizes).toHaveLength(1);
  await back.screen.unmount();
  await other.screen.unmount();
  // The answer comes when nobody is there to receive it. Its 4 bytes must not turn up as the
  // recording later.
  late.resolve({ body: new Blob(['late']) });

  const again = await showRecorder(place);
  // This time the cleaning is refused, so the raw recording arrives. Its size equals the one first
  // sent, which shows that it survived both departures unchanged.
  await expect.poll(() => again.files.map(({ size }) => size)).toEqual([sizes[0]]);
  expect([sizes[0]! > 10_000, other.files, back.files]).toEqual([true, [], []]);
  await again.screen.unmount();
  // Once handed over, the recording is no longer kept: another visit starts with an empty recorder
  // and sends no third request.
  const done = await showRecorder(place);
  await expect.element(done.button('Record')).toBeVisible();
  expect(sizes).toHaveLength(2);
});

test('only a silence that lasts is called one', async () => {
  // Fakes only the timeouts, so the rest of the browser's clock goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const screen = await render(<InputLevel level={0} />);
  // Five rounds of half a second of sound and one second of silence. The silences add up to 5
  // seconds but none lasts longer than 1, so a timer that is not restarted by sound would raise
  // the warning here.
  for (let words = 0; words < 5; words++) {
    await screen.rerender(<InputLevel level={0.2} />);
    await vi.advanceTimersByTimeAsync(500);
    await screen.rerender(<InputLevel level={0} />);
    await vi.advanceTimersByTimeAsync(1000);
    await expect.element(screen.getByText(tr('recording.input_detected'))).toBeVisible();
  }
  // The last silence has now lasted 1 + 3 = 4 seconds without a break, which is enough for the
  // warning.
  await vi.advanceTimersByTimeAsync(3000);
  await expect.element(screen.getByText(tr('recording.no_input_detected'))).toBeVisible();
});

test('the microphone and its channels are asked for as they are chosen', async () => {
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // Each attempt fails at once, so the recorder is ready for another press and only the arguments
  // of the call matter.
  opened.mockRejectedValue(new DOMException('', 'NotFoundError'));
  const { screen, button } = await showRecorder();
  const choose = async (label: string, option: RegExp) => {
    await screen.getByRole('combobox', { name: label }).click();
    await screen.getByRole('option', { name: option }).first().click();
  };
  await button('Record').click();
  // Without a choice there is no constraint, and the browser picks its default device.
  expect(opened).toHaveBeenLastCalledWith({ audio: true });
  await choose('Microphone', /Fake/);
  await choose('Channels', /Stereo/);
  await button('Record').click();
  // The device is asked for as exact, so no other may stand in for it. The channels are just an
  // ideal, which a microphone with one channel does not have to meet.
  expect(opened).toHaveBeenLastCalledWith({
    audio: { deviceId: { exact: expect.any(String) }, channelCount: { ideal: 2 } },
  });
});

test('the level is four times the strength of the sound, and full at most', () => {
  // A block filled with one value has that value as its strength: 0.1 gives 0.4, 0.25 just reaches
  // 1, and 0.9 would give 3.6 but is held at 1.
  const levels = [0, 0.1, 0.25, 0.9].map((value) => levelOf(new Float32Array(512).fill(value)));
  // Rounded, since 0.1 has no exact form in 32-bit samples.
  expect(levels.map((level) => Number(level.toFixed(3)))).toEqual([0, 0.4, 1, 1]);
});
