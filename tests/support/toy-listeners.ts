/*
 * Writes small ONNX models that stand in for Whisper and Parakeet, and makes the sounds they
 * understand. A word is a tone: the graphs average the spectrum over time, find the loudest band
 * and look up its word in the table from `wordOfBand`. The Whisper encoder works out the whole
 * answer and its decoder reads it out token by token, while the Parakeet joiner decides moment by
 * moment. `layToyModel` writes one of them and then gives its files the names from the catalogue.
 */
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { findModel } from '#speech/models/catalogue.ts';
import { onnxModel, port, step, tensor, TYPES } from './onnx.ts';

/** Models with the inputs and outputs of real ones, of a few kilobytes. They know four words, each of which is a tone. */
const TONES = { one: 500, two: 800, three: 1200, four: 1800 } as const;
type Word = keyof typeof TONES;
/**
 * The order of the tones fixes the token ids in both models: one is 0, two 1, three 2 and four 3.
 */
const WORDS = Object.keys(TONES) as Word[];
const RATE = 16_000;

/** A word a second, trembling as a voice does; `undefined` is a second of silence. */
export function sayTones(words: readonly (Word | undefined)[]) {
  // Starts as all zeros, so whatever isn't filled below is silence.
  const samples = new Float32Array(words.length * RATE);
  // A tone fills the first 12,800 of the 16,000 samples of its second. The gap of 0.2 seconds
  // keeps neighbouring words apart, and the trembling moves the loudness between 0.06 and 0.3.
  for (const [second, word] of words.entries())
    for (let i = 0; word && i < 0.8 * RATE; i++)
      samples[second * RATE + i] =
        0.3 * (0.6 + 0.4 * Math.sin((i / RATE) * 31)) * Math.sin((2 * Math.PI * TONES[word] * i) / RATE);
  return { samples, sampleRate: RATE };
}

/** For each band of hearing what a sound that is loudest there says. Of silence the lowest band is the loudest. */
function wordOfBand(bands: number, silence: number): number[] {
  // The mel scale is linear up to 1000 Hz and logarithmic above: 500 Hz gives 2.5, 1800 Hz about
  // 7.85.
  const mel = (hertz: number) => (hertz < 1000 ? hertz / 200 : 5 + Math.log(hertz / 1000) * 4.85);
  // Band centres lie evenly on that scale from 0 to half the sample rate, with the first one step
  // above 0, hence the `+ 1` and `- 1`. With 80 bands the four tones fall at about 12.4, 20.5,
  // 30.6 and 41.2.
  const places = WORDS.map((word) => (mel(TONES[word]) / mel(RATE / 2)) * (bands + 1) - 1);
  return Array.from({ length: bands }, (_, band) => {
    const distances = places.map((place) => Math.abs(place - band));
    // The lowest five bands mean silence. Any other goes to the nearest tone: of 80 bands, 16 is
    // still "one" and 17 already "two".
    return band < 5 ? silence : distances.indexOf(Math.min(...distances));
  });
}

/** Lifts the lowest band above the last echo of a tone. */
const quietRoom = (bands: number) => tensor('room', 'float', [1, bands, 1], [0.3, ...Array<number>(bands - 1).fill(0)]);

/**
 * Creates the folder where needed and replaces files of the same name.
 */
export async function writeFiles(folder: string, files: Record<string, Buffer | string>) {
  await mkdir(folder, { recursive: true });
  await Promise.all(Object.entries(files).map(([name, content]) => writeFile(join(folder, name), content)));
}

/** The marks among the tokens of this model, in the order in which they follow the words. */
const MARKS = ['end', 'start', 'en', 'de', 'translate', 'transcribe', 'lm', 'previous', 'silent', 'untimed'] as const;
/**
 * Marks follow the four words, so `end` is 4, `start` 5 and `untimed` 13.
 */
const idOf = (mark: (typeof MARKS)[number]) => WORDS.length + MARKS.indexOf(mark);
/**
 * Time tokens come after all marks, from 14 on.
 */
const FIRST_TIME = WORDS.length + MARKS.length;
/**
 * Covers 0 to 30 seconds in steps of 0.02, both ends included: token 14 is 0.00 and token 64 is
 * 1.00.
 */
const TIMES = { count: 1501, perSecond: 50 };

/** Each second with a word is a line: the time of its beginning, the word, the time of its end. */
export async function writeToyWhisper(folder: string) {
  // Four words, ten marks and 1501 times make 1515 tokens.
  const size = FIRST_TIME + TIMES.count;
  // What is declared as the encoder's memory of the sound carries the finished list of tokens
  // along its third axis. Keys and values hold the same list, and the decoder reads the keys.
  const heard = ['float', [1, 'N', 'T', 1]] as const;
  // The decoder passes these caches through unchanged, because its place in the list follows from
  // the offset alone. The first question has offset 0, which minus 2 is raised to place 0; the
  // next has offset 3 and gets place 1, then 4 gets place 2. The token found there scores 20 and
  // every other 0.
  const memory = ['float', [1, 'N', 448, 1]] as const;
  // A hundred frames of the spectrum are a second, so pooling leaves one column for each. Seconds
  // whose word isn't `end` are kept, and each becomes three tokens. For "one", silence, "three"
  // the list is 14, 0, 64 and then 114, 2, 164: from 0 to 1 second, and from 2 to 3. The 200 `end`
  // tokens behind it finish the text and are all there is when nothing was said.
  await writeFiles(folder, {
    'encoder.onnx': onnxModel({
      steps: [
        step('AveragePool', 'mel', 'bands', { kernel_shape: [100], strides: [100] }),
        step('Add', 'bands room', 'clear'),
        step('ArgMax', 'clear', 'loudest', { axis: 1 }),
        step('Reshape', 'loudest flat', 'each'),
        step('Gather', 'words each', 'said'),
        step('Sub', 'said silence', 'speech'),
        step('Cast', 'speech', 'spoken', { to: TYPES.bool }),
        step('NonZero', 'spoken', 'seconds'),
        step('Gather', 'said seconds', 'word'),
        step('Mul', 'seconds perSecond', 'since'),
        step('Add', 'since firstTime', 'from'),
        step('Add', 'from perSecond', 'to'),
        step('Concat', 'from word to', 'lines', { axis: 0 }),
        step('Transpose', 'lines', 'ordered', { perm: [1, 0] }),
        step('Reshape', 'ordered flat', 'tokens'),
        step('Concat', 'tokens ends', 'all', { axis: 0 }),
        step('Cast', 'all', 'numbers', { to: TYPES.float }),
        step('Reshape', 'numbers shape', 'n_layer_cross_k'),
        step('Identity', 'n_layer_cross_k', 'n_layer_cross_v'),
      ],
      constants: [
        tensor('flat', 'int64', [1], [-1]),
        quietRoom(80),
        tensor('words', 'int64', [80], wordOfBand(80, idOf('end'))),
        tensor('silence', 'int64', [1], [idOf('end')]),
        tensor('perSecond', 'int64', [1], [TIMES.perSecond]),
        tensor('firstTime', 'int64', [1], [FIRST_TIME]),
        tensor('ends', 'int64', [200], Array(200).fill(idOf('end'))),
        tensor('shape', 'int64', [4], [1, 1, -1, 1]),
      ],
      inputs: [port('mel', 'float', ['N', 80, 'T'])],
      outputs: [port('n_layer_cross_k', ...heard), port('n_layer_cross_v', ...heard)],
      facts: {
        model_type: 'whisper-toy',
        n_mels: 80,
        n_audio_ctx: 1500,
        n_text_layer: 1,
        n_text_ctx: 448,
        n_text_state: 1,
        n_vocab: size,
        is_multilingual: 1,
        all_language_tokens: `${idOf('en')},${idOf('de')}`,
        all_language_codes: 'en,de',
        sot_sequence: `${idOf('start')},${idOf('en')},${idOf('transcribe')}`,
        sot_index: 0,
        non_speech_tokens: '',
        blank_id: 0,
        sot: idOf('start'),
        eot: idOf('end'),
        sot_lm: idOf('lm'),
        sot_prev: idOf('previous'),
        no_speech: idOf('silent'),
        no_timestamps: idOf('untimed'),
        translate: idOf('translate'),
        transcribe: idOf('transcribe'),
      },
    }),
    'decoder.onnx': onnxModel({
      steps: [
        step('Identity', 'in_n_layer_self_k_cache', 'out_n_layer_self_k_cache'),
        step('Identity', 'in_n_layer_self_v_cache', 'out_n_layer_self_v_cache'),
        // The first question comes with three tokens, each later one with the last answer.
        step('Sub', 'offset before', 'later'),
        step('Max', 'later zero', 'at'),
        step('Gather', 'n_layer_cross_k at', 'number', { axis: 2 }),
        step('Cast', 'number', 'token', { to: TYPES.int64 }),
        step('Reshape', 'token one', 'next'),
        step('OneHot', 'next size values', 'chosen'),
        step('Shape', 'tokens', 'asked'),
        step('Concat', 'asked size', 'shape', { axis: 0 }),
        step('Expand', 'chosen shape', 'logits'),
      ],
      constants: [
        tensor('before', 'int64', [1], [2]),
        tensor('zero', 'int64', [1], [0]),
        tensor('one', 'int64', [2], [1, 1]),
        tensor('size', 'int64', [1], [size]),
        tensor('values', 'float', [2], [0, 20]),
      ],
      inputs: [
        port('tokens', 'int64', ['N', 'n']),
        port('in_n_layer_self_k_cache', ...memory),
        port('in_n_layer_self_v_cache', ...memory),
        port('n_layer_cross_k', ...heard),
        port('n_layer_cross_v', ...heard),
        port('offset', 'int64', [1]),
      ],
      outputs: [
        port('logits', 'float', ['N', 'n', size]),
        port('out_n_layer_self_k_cache', ...memory),
        port('out_n_layer_self_v_cache', ...memory),
      ],
    }),
    'tokens.txt': [...WORDS.map((word) => ` ${word}`), ...MARKS]
      .map((text, id) => `${Buffer.from(text).toString('base64')} ${id}\n`)
      .join(''),
  });
}

/** Says each tone once, with the time of its beginning; a tone that comes again needs another one between. */
export async function writeToyParakeet(folder: string) {
  const bands = 128;
  // The position in this list is the id, here and in `tokens.txt`. The first character of each
  // word marks its beginning, so that words are joined with spaces.
  const tokens = [...WORDS.map((word) => `\u2581${word}`), '<blk>'];
  // The blank is the last token, id 4, which is why `vocab_size` below is one less than `size`.
  const blank = WORDS.length;
  const size = tokens.length;
  /** How many moments a token may last. */
  const lengths = 5;
  // The decoder's states only pass through, since it needs nothing but the last token.
  const state = ['float', [1, 'N', 1]] as const;
  // Eight frames make a moment, in which the encoder gives its word 20. The decoder gives the last
  // word 40, which the joiner subtracts, and the blank always gets 10 more. A new "one" thus wins
  // with 20 against 10; in the next moment it has -20 and the blank wins. Silence gives the blank
  // 30 and leaves the last word in force, so the same tone after a pause stays unsaid. Of the five
  // lengths the second scores highest, a step of one moment.
  await writeFiles(folder, {
    'encoder.onnx': onnxModel({
      steps: [
        step('AveragePool', 'audio_signal', 'bands', { kernel_shape: [8], strides: [8] }),
        step('Add', 'bands room', 'clear'),
        step('ArgMax', 'clear', 'loudest', { axis: 1, keepdims: 0 }),
        step('Gather', 'words loudest', 'word'),
        step('OneHot', 'word size values', 'outputs', { axis: 1 }),
        step('Div', 'length eight', 'encoded_lengths'),
      ],
      constants: [
        quietRoom(bands),
        tensor('words', 'int64', [bands], wordOfBand(bands, blank)),
        tensor('size', 'int64', [1], [size]),
        tensor('values', 'float', [2], [0, 20]),
        tensor('eight', 'int64', [1], [8]),
      ],
      inputs: [port('audio_signal', 'float', ['N', bands, 'T']), port('length', 'int64', ['N'])],
      outputs: [port('outputs', 'float', ['N', size, 'T']), port('encoded_lengths', 'int64', ['N'])],
      facts: {
        model_type: 'EncDecRNNTBPEModel',
        version: 2,
        url: 'toy-tdt',
        vocab_size: size - 1,
        normalize_type: '',
        feat_dim: bands,
        subsampling_factor: 8,
        pred_rnn_layers: 1,
        pred_hidden: 1,
      },
    }),
    'decoder.onnx': onnxModel({
      steps: [
        step('Cast', 'targets', 'token', { to: TYPES.int64 }),
        step('OneHot', 'token size values', 'last', { axis: 1 }),
        step('Mul', 'last words', 'outputs'),
        step('Identity', 'target_length', 'prednet_lengths'),
        step('Identity', 'states.1', 'states'),
        step('Identity', 'onnx::Slice_3', '162'),
      ],
      constants: [
        tensor('size', 'int64', [1], [size]),
        tensor('values', 'float', [2], [0, 40]),
        tensor('words', 'float', [1, size, 1], [...WORDS.map(() => 1), 0]),
      ],
      inputs: [
        port('targets', 'int32', ['N', 'n']),
        port('target_length', 'int32', ['N']),
        port('states.1', ...state),
        port('onnx::Slice_3', ...state),
      ],
      outputs: [
        port('outputs', 'float', ['N', size, 'n']),
        port('prednet_lengths', 'int32', ['N']),
        port('states', ...state),
        port('162', ...state),
      ],
    }),
    'joiner.onnx': onnxModel({
      steps: [
        // What was said last isn't said again.
        step('Sub', 'encoder_outputs decoder_outputs', 'fresh'),
        step('Reshape', 'fresh shape', 'heard'),
        step('Add', 'heard quiet', 'chosen'),
        step('Concat', 'chosen lengths', 'outputs', { axis: 3 }),
      ],
      constants: [
        tensor('shape', 'int64', [4], [1, 1, 1, size]),
        tensor('quiet', 'float', [1, 1, 1, size], [...WORDS.map(() => 0), 10]),
        tensor('lengths', 'float', [1, 1, 1, lengths], [0, 1, 0, 0, 0]),
      ],
      inputs: [port('encoder_outputs', 'float', ['N', size, 1]), port('decoder_outputs', 'float', ['N', size, 1])],
      outputs: [port('outputs', 'float', ['N', 1, 1, size + lengths])],
    }),
    'tokens.txt': tokens.map((token, id) => `${token} ${id}\n`).join(''),
  });
}

/** Puts a model into the models folder, as whoever has fetched its files by hand. */
export async function layToyModel(dataDir: string, repoId: string) {
  // Works only for a model in the catalogue that has a listener; any other id throws here, before
  // a file is written.
  const { engine, files } = findModel(repoId)!.listener!;
  const folder = join(dataDir, 'models', repoId);
  // Each engine other than `whisper` gets the Parakeet files.
  await (engine === 'whisper' ? writeToyWhisper : writeToyParakeet)(folder);
  // The writers use plain names such as `encoder.onnx`, and the catalogue says what the service
  // expects instead. A part listed there that the writer hasn't made lets the rename fail.
  for (const [part, name] of Object.entries(files))
    await rename(join(folder, part === 'tokens' ? 'tokens.txt' : `${part}.onnx`), join(folder, name));
}
