import { joinDictationText } from '#shared/utils/capture-protocol.ts';
import { clamp } from '#shared/utils/clamp.ts';
import type { dictation } from '#shared/wire/routes/sockets.ts';
import { END_OF_DICTATION, FRAME_KIND } from '#shared/wire/talks.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import type { Talk } from '../http/sockets.ts';
import type { News } from '../native/live-ear.ts';
import { dictating } from '../engines/availability.ts';
import { forLog, Refusal } from '../refusal.ts';
import { commonCode } from '../speech/languages.ts';
import type { SpokenLine } from '../hearing/spread-text.ts';
import { formatOf, RATES, readSamples } from '../sound/wav.ts';
import { inSeconds } from '../state/work-times.ts';
import { openLiveEar } from '../studio/live-ear.ts';
import { refineWords } from '../studio/refine-words.ts';
import { say } from '../texts.ts';

/** Cleaned up or not, words are told so soon after they were understood: the page doesn't wait much longer. */
const PATIENCE_MS = 8000;

const resultOf = (text: string, segments: SpokenLine[]): TranscriptionResult => ({
  text,
  language: text && commonCode('Auto', text),
  duration_s: (segments.at(-1)?.end ?? 0) - (segments[0]?.start ?? 0),
  segments,
  speakers: [],
});

/** Writes down what the microphone hears while somebody speaks, and gives the whole text once they have finished. */
export const dictate: Talk<typeof dictation> = (service, { socket, query, tell }) => {
  // A microphone of one sample a second would take all memory.
  const format = formatOf(16, clamp(query.sr || 16_000, RATES.low, RATES.high));
  const tagged = query.aec === '1';
  const hangUp = new AbortController();
  const { signal } = hangUp;
  const settled: SpokenLine[] = [];
  let missed = 0;
  let heard = 0;
  let failure = '';
  socket.on('close', () => {
    hangUp.abort();
    // Whoever dictates looks at another program, and asks long after why it has no words.
    service.journal.write(
      `Dictation with ${dictating(service).model}: ${inSeconds((heard / format.sampleRate) * 1000)} heard, ` +
        `${settled.length} of ${settled.length + missed} sentences understood${failure}`,
    );
  });

  /** Cleaning up takes its time, and what comes after it waits for its turn. */
  let told = Promise.resolve();
  /** A language model that was too slow once isn't waited for again. */
  let late = false;
  const { ear, isRough } = openLiveEar(service, {
    sampleRate: format.sampleRate,
    signal,
    tell(news) {
      const limit = AbortSignal.timeout(PATIENCE_MS);
      told = told.then(() => pass(news, limit));
      // Nobody waits for it once the other side has hung up.
      told.catch(() => {});
    },
  });

  const aboutModel = () => ({ rough: isRough(), damaged_model: dictating(service).damaged });

  async function pass(news: News, limit: AbortSignal) {
    if ('partial' in news) return tell({ type: 'partial', text: news.partial });
    if ('missed' in news) {
      missed++;
      return tell({ type: 'missed', ...news.missed });
    }
    const { start, end, text } = news.settled;
    const words = await refineWords(service, text, signal, late ? AbortSignal.abort() : limit);
    late ||= limit.aborted;
    settled.push({ start, end, text: words.refined_text ?? words.text });
    const result = resultOf(words.text, [{ start, end, text: words.text }]);
    tell({ type: 'final', final_kind: 'utterance', ...result, ...words, ...aboutModel() });
  }

  function summarize() {
    const text = joinDictationText(settled.map((line) => line.text));
    // Somebody spoke, and not a word was understood. With any words it would end a dictation that went well.
    const silent = missed > 0 && !text && { model_silent: true };
    tell({ type: 'final', final_kind: 'summary', ...resultOf(text, settled), ...silent, ...aboutModel() });
  }

  ear.over
    .then(() => told)
    .then(summarize)
    .catch((error: unknown) => {
      if (signal.aborted) return;
      failure = `, and failed: ${forLog(error)}`;
      const detail = error instanceof Refusal ? error.body['detail'] : say('The recording could not be written down');
      tell({ type: 'error', detail, ...aboutModel() });
    });

  const hear = (data: Buffer) => {
    const samples = readSamples(data, format);
    heard += samples.length;
    ear.hear(samples);
  };

  tell({ type: 'status', stage: 'ready' });
  void service.activity.during('dictate', () => new Promise<void>((resolve) => socket.on('close', () => resolve())));
  socket.on('message', (message: Buffer, isBinary) => {
    if (!isBinary) {
      if (message.toString('utf8') === END_OF_DICTATION) ear.end();
    } else if (!tagged) hear(message);
    else if (message[0] !== FRAME_KIND.playback) hear(message.subarray(1));
  });
};
