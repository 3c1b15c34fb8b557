import { resample } from '#shared/utils/resample.ts';
import type { Turn } from '../hearing/who-speaks.ts';
import type { Diariser, Open, Sound } from './ports.ts';

/**
 * How unlike two moments of one person may sound. What falls apart here is put together by its voices, but who was taken
 * for one person stays one.
 */
const THRESHOLD = 0.8;
/** So much of somebody's speech tells the voice well. */
const SAMPLE_S = 20;

export const open: Open<Diariser> = async ({ segmentation, embedding }, numThreads) => {
  const { OfflineSpeakerDiarization, SpeakerEmbeddingExtractor } = (await import('sherpa-onnx-node')).default;
  const voiceModel = { model: embedding, numThreads };

  function load() {
    try {
      return {
        diariser: new OfflineSpeakerDiarization({
          segmentation: { pyannote: { model: segmentation }, numThreads },
          embedding: voiceModel,
          clustering: { threshold: THRESHOLD },
        }),
        extractor: new SpeakerEmbeddingExtractor(voiceModel),
      };
    } catch {
      // What is wrong with the files stands on standard error; the exception doesn't know.
      process.exit(1);
    }
  }
  const { diariser, extractor } = load();

  function voiceOf({ samples, sampleRate }: Sound, turns: readonly Turn[]) {
    const stream = extractor.createStream();
    let rest = SAMPLE_S;
    for (const { start, end } of turns.toSorted((one, other) => other.end - other.start - (one.end - one.start))) {
      if (rest <= 0) break;
      const to = Math.min(end, start + rest);
      stream.acceptWaveform({ samples: samples.slice(start * sampleRate, to * sampleRate), sampleRate });
      rest -= to - start;
    }
    stream.inputFinished();
    return extractor.compute(stream);
  }

  return {
    async tellApart(sound) {
      const { sampleRate } = diariser;
      const samples = resample(sound.samples, sound.sampleRate, sampleRate);
      const turns = diariser.process(samples);
      const speakers = [...new Set(turns.map(({ speaker }) => speaker))];
      return {
        turns: turns.map((turn) => ({ ...turn, speaker: speakers.indexOf(turn.speaker) })),
        voices: speakers.map((number) =>
          voiceOf(
            { samples, sampleRate },
            turns.filter(({ speaker }) => speaker === number),
          ),
        ),
      };
    },
  };
};
