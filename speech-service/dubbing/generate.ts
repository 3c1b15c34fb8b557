import { makeFolder } from '#node/files/make-folder.ts';
import type { SpeechEvent } from '#shared/wire/dub-events.ts';
import * as v from 'valibot';
import { inOrder } from '#shared/utils/in-order.ts';
import { growing } from '#shared/utils/stored.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import { forLog, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { NARRATORS } from '../studio/narrators.ts';
import type { Job } from '../state/jobs.ts';
import { Queues } from '../state/queues.ts';
import { forgetLines } from './captions.ts';
import { CLIPS, type Dub } from './dubs.ts';
import { readEarlier, removeUnused } from './earlier-lines.ts';
import { fingerprint, printOf, printsOf, sayLine, soundPrint } from './fingerprint.ts';
import type { DubFit, DubSegment } from '#shared/wire/dub-line.ts';
import { say } from '../texts.ts';
import { keptLines } from './line.ts';
import { castLines } from './line-voices.ts';
import { manner } from './manner.ts';
import { isWhole, LineClips } from './line-clips.ts';
import { planLine } from './plan-line.ts';
import { SHORTEST_SLOT_S } from './speak-into.ts';
import { estimateSeconds } from './speaking-time.ts';
import { readTrack, trackFile, type Track, type TrackLine } from './track.ts';

/** What is to be spoken, and how. */
const keptOrder = growing({
  lines: keptLines,
  /** Only these are spoken anew, if they are named, and those that aren't heard as they are now. */
  only: v.nullable(v.array(v.string())),
  /** What their project has heard of the lines. */
  heard: v.optional(v.record(v.string(), v.string())),
  /** The language by its name, and by the code that its track is called. */
  language: v.string(),
  code: v.string(),
  /** As its track has it. */
  recorded: v.optional(v.boolean()),
  ...manner,
});
type KeptOrder = v.InferOutput<typeof keptOrder>;
export type Order = Omit<KeptOrder, 'recorded'>;

const ORDER = { name: 'order.json', form: keptOrder };

const taskOf = ({ id, facts }: Dub) => `generate-${facts.generations ?? 0}-${id}`;

/** The dub whose newest generation has this name. */
export function generatedBy(task: string, find: (id: string) => Dub | undefined): Dub | undefined {
  const dub = find(/^generate-\d+-(.+)$/.exec(task)?.[1] ?? '');
  return dub && taskOf(dub) === task ? dub : undefined;
}

const orders = new Queues();

/** A new order ends the one that runs: both would clear away each other's clips. */
export const generate = (service: Service, dub: Dub, order: Order): Promise<Job<SpeechEvent>> =>
  orders.add(dub.id, async () => {
    await dub.speaking?.stop('replaced');
    await dub.write(ORDER, { ...order, recorded: isRecorded(dub, order.code) });
    await dub.note({ generations: (dub.facts.generations ?? 0) + 1 });
    return goOnGenerating(service, dub);
  });

/**
 * A dub that began before English had the voices of recorded people goes on without them, line by line. Undefined where only
 * the names of its clips tell: then it is that old, or has come in a bundle that didn't say.
 */
export function isRecorded(dub: Dub, code: string): boolean | undefined {
  const last = dub.read(ORDER);
  const begun = readTrack(dub, code) ?? (last?.code === code ? last : undefined);
  return begun ? begun.recorded : true;
}

/** Clips that are there already are kept, so this begins anew and goes on alike. */
export function goOnGenerating(service: Service, dub: Dub): Job<SpeechEvent> {
  const order = dub.read(ORDER);
  if (!order) throw new Refusal(404, say('Nothing is being generated for this dub'));
  const job = service.jobs.start<SpeechEvent>('dub', (own) => speakAll(service, dub, order, own), taskOf(dub));
  dub.work.add(job);
  return (dub.speaking = job);
}

async function speakAll(service: Service, dub: Dub, asked: KeptOrder, job: Job<SpeechEvent>): Promise<SpeechEvent> {
  const { lines, code, match } = asked;
  const { signal, progress } = job;
  await makeFolder(dub.pathOf(CLIPS));
  const before = new Map(readTrack(dub, code)?.lines.map((line) => [line.id, line]));
  const earlier = readEarlier(dub);
  const whole = new Set<string>();
  for (const { id, clip } of before.values()) if (clip && (await isWhole(dub, clip))) whole.add(id);
  const wanted = lines.filter((line) => line.text.trim() && line.end - line.start > SHORTEST_SLOT_S);
  const hashOf = (line: DubSegment) => fingerprint({ ...line, text: sayLine(service, line, code) }, code, asked);
  /** Another project of the same film may have had the line spoken since. */
  const isOthers = ({ id }: DubSegment) => {
    const [known, heard] = [before.get(id), asked.heard?.[id]];
    return known !== undefined && heard !== undefined && printOf(known) !== heard;
  };
  const isWanted = (line: DubSegment) =>
    !asked.only || asked.only.includes(line.id) || !whole.has(line.id) || isOthers(line);
  const anew = new Set(wanted.filter(isWanted));
  const total = anew.size;
  const style = { instruct: asked.instruct, follow: match === 'per_line' };
  const voiceFor = await castLines(service, dub, wanted, style, signal);
  const gapAfter = (line: DubSegment) => {
    const next = lines.find((other) => other.start >= line.end && other !== line);
    return Math.max(0, (next?.start ?? Math.max(line.end, dub.facts.seconds ?? line.end)) - line.end);
  };
  /** One line that is as it was is enough. */
  const tellRecorded = async () => {
    for (const line of wanted) {
      const { clip, turn = 0 } = before.get(line.id) ?? {};
      // The voice of a line that isn't to be spoken may be gone.
      const { voice } = (clip && (await voiceFor(line).catch(() => undefined))) || {};
      if (!voice) continue;
      const speaking = { line, said: sayLine(service, line, code), voice, gap: gapAfter(line), turn };
      const { clipOf } = await planLine(service, speaking, asked);
      const told = [false, true].find((recorded) => clipOf(recorded) === clip);
      if (told !== undefined) return told;
    }
    return false;
  };
  const order = { ...asked, recorded: asked.recorded ?? (await tellRecorded()) };
  // One line that fails ends those that are being spoken beside it.
  const over = new AbortController();
  const ending = AbortSignal.any([signal, over.signal]);
  const clips = new LineClips(service, dub, order, ending);
  async function trackLine(line: DubSegment): Promise<TrackLine> {
    ending.throwIfAborted();
    const { id, start, end } = line;
    const known = before.get(id);
    const told = {
      id,
      start,
      end,
      text: line.text,
      gain: line.gain ?? 1,
      ...(line.cue_source_id && { cue: line.cue_source_id }),
    };
    const hash = hashOf(line);
    const slot = end - start;
    if (!wanted.includes(line)) return { ...told, hash, slot };
    if (!anew.has(line)) return { ...known!, ...told };
    // Asking for the same line again means that it should sound different.
    const print = soundPrint(hash, told);
    const isSame = known && printOf(known) === print;
    const again = order.only?.includes(id) && isSame && known.order !== dub.facts.generations;
    const last = isSame ? known : (earlier.get(print) ?? (known?.hash === hash ? known : undefined));
    const turn = (last?.turn ?? 0) + (again ? 1 : 0);
    const { voice, volume } = await voiceFor(line);
    const said = sayLine(service, line, code);
    const speaking = { line, known, said, gap: gapAfter(line), turn, voice };
    const spoken = await clips.speak(speaking).catch((error: unknown) => {
      if (ending.aborted || !(error instanceof Refusal)) throw error;
      const { status, body, cause } = error;
      throw new Refusal(status, body['detail'], { ...body, segment_id: id, stage: 'speech' }, { cause });
    });
    return { ...told, ...spoken, volume, hash, slot, turn, order: dub.facts.generations };
  }

  const track: TrackLine[] = [];
  const begun: Promise<TrackLine>[] = [];
  let hasFailed = false;
  const coming = inOrder(lines, NARRATORS * 2, (line) => {
    const told = trackLine(line).catch((error: unknown) => {
      // What ends the film, such as a full disk, fails the lines beside it, too.
      if (!ending.aborted && !hasFailed)
        service.journal.write(
          `Line ${lines.indexOf(line) + 1} of ${lines.length} of ${job.id} failed: ${forLog(error)}`,
        );
      hasFailed = true;
      throw error;
    });
    begun.push(told);
    return told;
  });
  let current = 0;
  try {
    for (const line of lines) {
      const isSpoken = anew.has(line);
      if (isSpoken)
        progress({ type: 'progress', current, total, percent: (current / total) * 100, segment_id: line.id });
      track.push((await coming.next()).value!);
      if (isSpoken) current++;
    }
  } finally {
    // They would write beside the next try.
    over.abort();
    await Promise.allSettled(begun);
  }
  signal.throwIfAborted();
  const finished: Track = {
    code,
    language: order.language,
    timing: order.timing,
    recorded: order.recorded,
    lines: track,
  };
  await forgetLines(dub, code);
  await dub.write(trackFile(code), finished);
  const others = (dub.facts.tracks ?? []).filter((other) => speaksAnyOf(lines, readTrack(dub, other)));
  const tracks = [...new Set([...others, code])];
  await dub.note({ tracks });
  service.announce('dub_history');
  await removeUnused(service, dub, before.values());
  return {
    type: 'done',
    language_code: code,
    tracks,
    sync_scores: track.map(({ natural, start, end }) => (natural ? toThousandths(natural / (end - start)) : 1)),
    fit_status: track.map(fitOf),
    seg_hashes: printsOf(track),
  };
}

/** The page names the parts of a line, and one that was added, after the line that was there. */
const rootOf = ({ id }: { id: string }) => id.split('_', 1)[0];

/** A track may be of lines that others have replaced, such as those of a subtitle file. */
function speaksAnyOf(lines: readonly DubSegment[], track: Track | undefined): boolean {
  const roots = new Set(lines.map(rootOf));
  return track?.lines.some((line) => roots.has(rootOf(line))) ?? false;
}

/** Less is not heard. */
const UNHEARD_S = 0.15;

function overflowOf({ start, end, words, stretch = 1, room = 0 }: TrackLine) {
  const over = words ? words.end - words.start - (end - start) * stretch - room : 0;
  return over > UNHEARD_S ? toThousandths(over) : 0;
}

/** So much faster than at its own pace a voice sounds hurried. */
const HURRIED = 1.25;

function fitOf(line: TrackLine): DubFit {
  // Without a clip there was no time to say anything of it.
  const over = line.clip ? overflowOf(line) : toThousandths(estimateSeconds(line.text.trim()));
  if (over > 0) return { status: 'overflows', overflow_s: over };
  const { natural = 0, words = { start: 0, end: 0 } } = line;
  const spoken_s = toThousandths(words.end - words.start);
  return natural > spoken_s * HURRIED ? { status: 'hurried', natural_s: natural, spoken_s } : { status: 'fits' };
}
