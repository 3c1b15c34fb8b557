/*
 * Loads a speech model once through sherpa-onnx-node and hands back functions that run it for
 * every later call. A model that fails to load ends the process with code 1, so callers get no
 * error to handle.
 */
import type { Result } from 'sherpa-onnx-node';
import type { Sound, Utterance } from './ports.ts';

/** What all models have in common that the same library runs. */

const FEATURES = { sampleRate: 16_000, featureDim: 80 };

export async function openRecogniser(model: object) {
  const { OfflineRecognizer } = (await import('sherpa-onnx-node')).default;
  const recogniser = await OfflineRecognizer.createAsync({ featConfig: FEATURES, modelConfig: model }).catch(() => {
    // What is wrong with the files stands on standard error; the exception doesn't know.
    process.exit(1);
  });
  return (sound: Sound, options: Record<string, string> = {}): Promise<Result> => {
    // A stream of its own for each sound keeps the options of one call out of the next.
    const stream = recogniser.createStream();
    for (const [name, value] of Object.entries(options)) stream.setOption(name, value);
    stream.acceptWaveform(sound);
    return recogniser.decodeAsync(stream);
  };
}

export async function openSpeaker(model: object) {
  const { OfflineTts } = (await import('sherpa-onnx-node')).default;
  const speaker = await OfflineTts.createAsync({ model, maxNumSentences: 1 }).catch(() => process.exit(1));
  return {
    voices: speaker.numSpeakers,
    // The remainder keeps large seeds within a signed 32-bit integer: 2 ** 31 + 5 becomes 5.
    speak: ({ text, speed, seed }: Omit<Utterance, 'voice'>, wish: object, extra: object): Promise<Sound> =>
      speaker.generateAsync({ text, generationConfig: { speed, ...wish, extra: { seed: seed % 2 ** 31, ...extra } } }),
  };
}
