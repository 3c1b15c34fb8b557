import { availableParallelism } from 'node:os';
import { pathToFileURL } from 'node:url';
import { SoundFile } from '../sound/sound-file.ts';
import { phrase } from '../texts.ts';
import type {
  Diariser,
  Extract,
  Following,
  Heard,
  Listener,
  Open,
  Sound,
  Speaker,
  ToldApart,
  Utterance,
} from './ports.ts';

/** The program of a process that keeps one model loaded, and does one thing after the other. */

/** Each engine can do some of it, and is asked for nothing else. */
type Port = Partial<Listener & Speaker & Diariser>;

const ENGINES = {
  pocketsphinx: () => import('./pocketsphinx.ts'),
  whisper: () => import('./whisper.ts'),
  parakeet: () => import('./parakeet.ts'),
  pyannote: () => import('./pyannote.ts'),
  supertonic: () => import('./supertonic.ts'),
  pocket: () => import('./pocket.ts'),
} satisfies Record<string, () => Promise<{ open: Open<Port> }>>;

/** The file of an engine that doesn't belong to the service. */
type Program = `${string}.js`;

/** A model on the disk: the engine that runs it, and its files by what they are for. */
export interface Weights {
  id: string;
  engine: keyof typeof ENGINES | Program;
  files: Record<string, string>;
}

export type Order =
  | { listen: Sound | Extract; language?: string | undefined }
  /** More of a sentence that is being spoken, by its number. */
  | { follow: number; begins?: { isKnown: boolean } | undefined; more: Sound }
  | { settle: number }
  | { tellApart: Extract }
  | { speak: Omit<Utterance, 'voice'> & { voice: number | Extract } }
  | { pitches: true };

type Result = Heard | string | ToldApart | Sound | number[];
export type Answer = { result: Result | { follows: boolean } } | { fault: string };

const MOST_THREADS = 4;

const answer = (value: Answer) => process.send?.(value);

// The service has ended. Threads at work would hold up an orderly end.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));

const { engine, files } = JSON.parse(process.argv[2]!) as Weights;
const isOwn = (name: string): name is keyof typeof ENGINES => Object.hasOwn(ENGINES, name);
const { open } = isOwn(engine)
  ? await ENGINES[engine]()
  : ((await import(pathToFileURL(engine).href)) as { open: Open<Port> });
const threads = Math.max(1, Math.min(MOST_THREADS, Math.floor(availableParallelism() / 2)));
const port: Port = await open(files, threads).catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
const sentences = new Map<number, Following>();

async function read({ path, start, end }: Extract): Promise<Sound> {
  const sound = await SoundFile.open(path, (file) => ({ samples: file.read(start, end), sampleRate: file.sampleRate }));
  if (!sound) throw new Error(phrase('The recording is no longer there'));
  return sound;
}

async function work(order: Order): Promise<Result> {
  if ('speak' in order) {
    const { voice } = order.speak;
    return port.speak!({ ...order.speak, voice: typeof voice === 'number' ? voice : await read(voice) });
  }
  if ('pitches' in order) return port.pitches!();
  if ('tellApart' in order) return port.tellApart!(await read(order.tellApart));
  if ('listen' in order) return port.listen!('path' in order.listen ? await read(order.listen) : order.listen, order);
  const number = 'follow' in order ? order.follow : order.settle;
  if ('begins' in order && order.begins) sentences.set(number, port.follow!(order.begins.isKnown));
  const sentence = sentences.get(number);
  if (!sentence) throw new Error('The beginning of this sentence was heard by another process');
  if ('follow' in order) return sentence.hear(order.more);
  sentences.delete(number);
  return sentence.end();
}

process.on('message', (order: Order) => {
  work(order).then(
    (result) => answer({ result }),
    (error: Error) => answer({ fault: error.message }),
  );
});
answer({ result: { follows: port.follow !== undefined } });
