import { makeFolder } from '#node/files/make-folder.ts';
import type { SpeechEvent } from '#shared/wire/dub-events.ts';
import { inOrder } from '#shared/utils/in-order.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import { forLog, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { NARRATORS } from '../studio/narrators.ts';
import type { Job } from '../state/jobs.ts';
import { Queues } from '../state/queues.ts';
import { forgetLines } from './captions.ts';
import { CLIPS, type Dub } from './dubs.ts';
import { removeUnused } from './earlier-lines.ts';
import { printsOf } from './fingerprint.ts';
import type { DubFit, DubSegment } from '#shared/wire/dub-line.ts';
import { say } from '../texts.ts';
import { ORDER, type KeptOrder, type Order } from './order.ts';
import { chooseLines } from './choose-lines.ts';
import { estimateSeconds } from './speaking-time.ts';
import { readTrack, trackFile, type Track, type TrackLine } from './track.ts';
import { lineSpeaker } from './speak-line.ts';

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
  const { lines, code } = asked;
  const { signal, progress } = job;
  await makeFolder(dub.pathOf(CLIPS));
  const chosen = await chooseLines(service, dub, asked, signal);
  const { order, anew } = chosen;
  const total = anew.size;
  // One line that fails ends those that are being spoken beside it.
  const over = new AbortController();
  const ending = AbortSignal.any([signal, over.signal]);
  const speakLine = lineSpeaker(service, dub, chosen, ending);

  const track: TrackLine[] = [];
  const begun: Promise<TrackLine>[] = [];
  let hasFailed = false;
  const coming = inOrder(lines, NARRATORS * 2, (line) => {
    const told = speakLine(line).catch((error: unknown) => {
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
  await removeUnused(service, dub, chosen.before.values());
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
