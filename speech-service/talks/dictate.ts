/*
 * Turns microphone sound into text while it is still arriving over a socket. Binary messages add
 * sound and the end message sets `ended`; both wake `listen`, which runs one `look` at a time over
 * what `sound` and `fresh` hold. A look tells the page what was missed, what has settled and what
 * is still partial, then cuts off the sound that is done with. The look that began after the end
 * leads to `summarize`, which joins all settled lines.
 */
import { joinDictationText } from '#shared/utils/capture-protocol.ts';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { dictation } from '#shared/wire/routes/sockets.ts';
import { type DictationMessage, END_OF_DICTATION, FRAME_KIND } from '#shared/wire/talks.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import { dictating } from '../engines/availability.ts';
import type { Talk } from '../http/sockets.ts';
import { Refusal } from '../refusal.ts';
import { commonCode } from '../speech/languages.ts';
import { listenLive } from '../studio/listen-live.ts';
import { refineWords } from '../studio/refine-words.ts';
import type { SpokenLine } from '../speech/spread-text.ts';

const SAMPLE_BYTES = 2;
/** Words show so soon after they were said. */
const LOOK_S = 0.3;

/**
 * The duration runs from the first start to the last end, pauses included: lines at 2–3 s and
 * 5–7.5 s give 5.5. Without lines it is 0.
 */
const resultOf = (text: string, segments: SpokenLine[]): TranscriptionResult => ({
  text,
  language: text && commonCode('Auto', text),
  duration_s: (segments.at(-1)?.end ?? 0) - (segments[0]?.start ?? 0),
  segments,
  speakers: [],
});

/** Writes down what the microphone hears while somebody speaks, and gives the whole text once they have finished. */
export const dictate: Talk<typeof dictation> = (service, { socket, query, tell }) => {
  const sampleRate = query.sr || 16_000;
  const tagged = query.aec === '1';
  const hangUp = new AbortController();
  const { signal } = hangUp;
  socket.on('close', () => hangUp.abort());

  const settled: SpokenLine[] = [];
  let sound = Buffer.alloc(0);
  /** What came since the last look. */
  let fresh: Buffer[] = [];
  let freshBytes = 0;
  /** How many seconds came before `sound`. */
  let before = 0;
  let ended = false;
  let missed = false;
  let partial = '';
  let busy = false;

  async function look() {
    sound = Buffer.concat([sound, ...fresh]);
    // Emptied before the first await, so that sound arriving during the look is kept for the next
    // one.
    [fresh, freshBytes] = [[], 0];
    // `ended` can turn true while this look waits. The value from its beginning makes `listen`
    // look once more, with all the sound, before the summary.
    const isLast = ended;
    const answer = await listenLive(service, { samples: sound, sampleRate, ended: isLast, signal });
    // Told first: what settles after it lets the sound before go.
    for (const { start, end } of answer.missed) tell({ type: 'missed', start: before + start, end: before + end });
    missed ||= answer.missed.length > 0;
    for (const { start, end, text: said } of answer.settled) {
      const words = await refineWords(service, said, signal);
      const span = { start: before + start, end: before + end };
      settled.push({ ...span, text: words.refined_text ?? words.text });
      tell({
        type: 'final',
        final_kind: 'utterance',
        ...resultOf(words.text, [{ ...span, text: words.text }]),
        ...words,
      });
    }
    if (answer.partial !== partial || answer.settled.length > 0) tell({ type: 'partial', text: answer.partial });
    partial = answer.partial;
    // Rounded to whole samples before it becomes bytes, so that no sample is cut in two: 1.5 s at
    // 16,000 Hz is 24,000 samples, 48,000 bytes, and `before` grows by 1.5.
    const done = Math.min(sound.length, Math.round(answer.upTo * sampleRate) * SAMPLE_BYTES);
    sound = sound.subarray(done);
    before += done / SAMPLE_BYTES / sampleRate;
    return isLast;
  }

  async function listen() {
    if (busy) return;
    busy = true;
    try {
      // At 16,000 Hz a look is due from 9,600 new bytes on, or at once after the end.
      const isDue = () => ended || freshBytes >= LOOK_S * sampleRate * SAMPLE_BYTES;
      while (isDue()) if (await look()) return summarize();
      // Not reached after the summary or an error: `busy` then stays set, and later messages start
      // no further look.
      busy = false;
    } catch (error) {
      if (signal.aborted) return;
      const detail = error instanceof Refusal ? error.body['detail'] : 'The recording could not be written down';
      tell({ type: 'error', detail });
    }
  }

  function summarize() {
    const text = joinDictationText(settled.map((line) => line.text));
    // Somebody spoke in vain, if only for a sentence: that is told, and no word is made up.
    const silent: Pick<DictationMessage, 'model_silent' | 'own_takes_only'> | false = missed && {
      model_silent: true,
      own_takes_only: dictating(service).engine !== OUTSIDE_ASR_ENGINE,
    };
    tell({ type: 'final', final_kind: 'summary', ...resultOf(text, settled), ...silent });
  }

  const hear = (samples: Buffer) => {
    fresh.push(samples);
    freshBytes += samples.length;
    void listen();
  };

  tell({ type: 'status', stage: 'ready' });
  void service.activity.during('dictate', () => new Promise<void>((resolve) => socket.on('close', () => resolve())));
  socket.on('message', (message: Buffer, isBinary) => {
    if (!isBinary) {
      ended ||= message.toString('utf8') === END_OF_DICTATION;
      void listen();
    } else if (!tagged) hear(message);
    else if (message[0] !== FRAME_KIND.playback) hear(message.subarray(1));
  });
};
