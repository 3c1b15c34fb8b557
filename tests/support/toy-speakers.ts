import { onnxModel, port, step, tensor, TYPES } from './onnx.ts';
import { writeFiles } from './toy-listeners.ts';

/** Models with the inputs and outputs of real ones, of a few kilobytes. They hum for as long as the text is. */

const waveOf = (rate: number, samples: number) =>
  tensor(
    'wave',
    'float',
    [1, 1, samples],
    Array.from({ length: samples }, (_, i) => (2 * Math.PI * i) / rate),
  );

/** Each of its voices hums at a pitch of its own, and a hertz higher with each step that it is given. */
export async function writeToySupertonic(folder: string, hertz: readonly number[]) {
  const rate = 16_000;
  const moment = 4000;
  const letters = ['float', ['N', 1, 'T']] as const;
  const style = ['float', ['N', 1, 1]] as const;
  const sound = ['float', ['N', 4, 'L']] as const;
  await writeFiles(folder, {
    'duration_predictor.int8.onnx': onnxModel({
      steps: [
        step('ReduceSum', 'text_mask sizes', 'letters', { keepdims: 0 }),
        step('Mul', 'letters each', 'duration'),
      ],
      constants: [tensor('sizes', 'int64', [2], [1, 2]), tensor('each', 'float', [1], [0.05])],
      inputs: [port('text_ids', 'int64', ['N', 'T']), port('style_dp', ...style), port('text_mask', ...letters)],
      outputs: [port('duration', 'float', ['N'])],
    }),
    'text_encoder.int8.onnx': onnxModel({
      steps: [step('Mul', 'text_mask style_ttl', 'text_emb')],
      inputs: [port('text_ids', 'int64', ['N', 'T']), port('style_ttl', ...style), port('text_mask', ...letters)],
      outputs: [port('text_emb', ...letters)],
    }),
    'vector_estimator.int8.onnx': onnxModel({
      steps: [
        step('Mul', 'noisy_latent nothing', 'quiet'),
        step('Add', 'quiet style_ttl', 'voice'),
        step('Add', 'voice total_step', 'denoised_latent'),
      ],
      constants: [tensor('nothing', 'float', [1], [0])],
      inputs: [
        port('noisy_latent', ...sound),
        port('text_emb', ...letters),
        port('style_ttl', ...style),
        port('latent_mask', 'float', ['N', 1, 'L']),
        port('text_mask', ...letters),
        port('current_step', 'float', ['N']),
        port('total_step', 'float', ['N']),
      ],
      outputs: [port('denoised_latent', ...sound)],
    }),
    'vocoder.int8.onnx': onnxModel({
      steps: [
        step('ReduceMean', 'latent', 'mean', { axes: [1] }),
        step('Transpose', 'mean', 'hertz', { perm: [0, 2, 1] }),
        step('Mul', 'hertz wave', 'angles'),
        step('Sin', 'angles', 'hum'),
        step('Reshape', 'hum flat', 'wav_tts'),
      ],
      constants: [waveOf(rate, moment), tensor('flat', 'int64', [2], [1, -1])],
      inputs: [port('latent', ...sound)],
      outputs: [port('wav_tts', 'float', ['N', 'S'])],
    }),
    'tts.json': JSON.stringify({
      ae: { sample_rate: rate, base_chunk_size: moment / 2 },
      ttl: { chunk_compress_factor: 2, latent_dim: 2 },
    }),
    'unicode_indexer.bin': Buffer.from(Int32Array.from({ length: 65_536 }, (_, i) => i).buffer),
    'voice.bin': Buffer.concat([
      Buffer.from(BigInt64Array.from([hertz.length, 1, 1, hertz.length, 1, 1].map(BigInt)).buffer),
      Buffer.from(Float32Array.from([...hertz, ...hertz]).buffer),
    ]),
  });
}

/** How high the model below takes a recording to be: the higher a tone is, the more it changes against its loudness. */
export function heardByPocket({ samples, sampleRate }: { samples: Float32Array; sampleRate: number }) {
  let [steepness, strength] = [0, 0];
  for (let i = 1; i < samples.length; i++) {
    steepness += Math.abs(samples[i]! - samples[i - 1]!);
    strength += Math.abs(samples[i]!);
  }
  return ((steepness / strength) * sampleRate) / 2 / Math.PI;
}

/** Hums at the pitch of the recording that it is given. */
export async function writeToyPocket(folder: string) {
  const rate = 24_000;
  const moment = 1920;
  /** So much a real one knows of a moment, and of a letter: here how high the voice is, and how many letters there are. */
  const sizes = { sound: 32, thought: 1024 };
  const thought = (...values: number[]) => [...values, ...Array<number>(sizes.thought - values.length).fill(0)];
  const memory = ['float', [1, 1, sizes.thought]] as const;
  const signs = ['<unk>', '<s>', '</s>'];
  for (let byte = 0; byte < 256; byte++) signs.push(`<0x${byte.toString(16).toUpperCase().padStart(2, '0')}>`);
  signs.push('\u2581', ...'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ.,!?'.split(''));
  await writeFiles(folder, {
    'encoder.onnx': onnxModel({
      steps: [
        step('Conv', 'audio difference', 'change'),
        step('Abs', 'change', 'changes'),
        step('ReduceMean', 'changes', 'steepness', { axes: [2] }),
        step('Abs', 'audio', 'strengths'),
        step('ReduceMean', 'strengths', 'strength', { axes: [2] }),
        step('Div', 'steepness strength', 'turn'),
        step('Mul', 'turn hertz', 'latents'),
      ],
      constants: [
        tensor('difference', 'float', [1, 1, 2], [-1, 1]),
        tensor('hertz', 'float', [1, 1, sizes.thought], thought(rate / 2 / Math.PI)),
      ],
      inputs: [port('audio', 'float', ['N', 1, 'T'])],
      outputs: [port('latents', 'float', ['N', 'F', sizes.thought])],
    }),
    'text_conditioner.onnx': onnxModel({
      steps: [
        step('Shape', 'token_ids', 'letters'),
        step('Concat', 'letters size', 'shape', { axis: 0 }),
        step('Expand', 'letter shape', 'embeddings'),
      ],
      constants: [
        tensor('size', 'int64', [1], [sizes.thought]),
        tensor('letter', 'float', [1, 1, sizes.thought], thought(0, 1)),
      ],
      inputs: [port('token_ids', 'int64', ['N', 'T'])],
      outputs: [port('embeddings', 'float', ['N', 'T', sizes.thought])],
    }),
    // Remembers the voice and the letters that are left, of which each moment takes one.
    'lm_main.int8.onnx': onnxModel({
      steps: [
        step('ReduceSum', 'text_embeddings second', 'told'),
        step('Add', 'state_0 told', 'known'),
        step('Shape', 'sequence', 'shape'),
        step('Gather', 'shape second', 'count'),
        step('Cast', 'count', 'moments', { to: TYPES.float }),
        step('Mul', 'moments letter', 'said'),
        step('Sub', 'known said', 'out_state_0'),
        step('Gather', 'out_state_0 first', 'voice', { axis: 2 }),
        step('Reshape', 'voice flat', 'conditioning'),
        step('Gather', 'out_state_0 second', 'left', { axis: 2 }),
        step('Neg', 'left', 'over'),
        step('Reshape', 'over flat', 'eos_logit'),
      ],
      constants: [
        tensor('first', 'int64', [1], [0]),
        tensor('second', 'int64', [1], [1]),
        tensor('flat', 'int64', [2], [1, 1]),
        tensor('letter', 'float', [1, 1, sizes.thought], thought(0, 1)),
      ],
      inputs: [
        port('sequence', 'float', ['N', 'S', sizes.sound]),
        port('text_embeddings', 'float', ['N', 'T', sizes.thought]),
        port('state_0', ...memory),
      ],
      outputs: [
        port('conditioning', 'float', ['N', 1]),
        port('eos_logit', 'float', ['N', 1]),
        port('out_state_0', ...memory),
      ],
    }),
    'lm_flow.int8.onnx': onnxModel({
      steps: [step('Sub', 'c x', 'way'), step('Sub', 'end s', 'rest'), step('Div', 'way rest', 'flow_dir')],
      constants: [tensor('end', 'float', [1], [1])],
      inputs: [
        port('c', 'float', ['N', 1]),
        port('s', 'float', ['N', 1]),
        port('t', 'float', ['N', 1]),
        port('x', 'float', ['N', sizes.sound]),
      ],
      outputs: [port('flow_dir', 'float', ['N', sizes.sound])],
    }),
    'decoder.int8.onnx': onnxModel({
      steps: [
        step('ReduceMean', 'latent', 'hertz', { axes: [2] }),
        step('Mul', 'hertz wave', 'angles'),
        step('Sin', 'angles', 'hum'),
        step('Reshape', 'hum flat', 'audio_frame'),
        step('Identity', 'state_0', 'out_state_0'),
      ],
      constants: [waveOf(rate, moment), tensor('flat', 'int64', [3], [1, 1, -1])],
      inputs: [port('latent', 'float', ['N', 'T', sizes.sound]), port('state_0', 'float', [1])],
      outputs: [port('audio_frame', 'float', ['N', 1, 'S']), port('out_state_0', 'float', [1])],
    }),
    'vocab.json': JSON.stringify(Object.fromEntries(signs.map((sign, id) => [sign, id]))),
    'token_scores.json': JSON.stringify(Object.fromEntries(signs.map((sign, id) => [sign, -id]))),
  });
}
