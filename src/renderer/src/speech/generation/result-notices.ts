import { joinFacts } from '#page/i18n/joined.ts';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { describedDetail } from '../voices/detail-label.ts';
import type { GenerateResult, TakeFacts } from './generate-clone.ts';
import { readStyle } from './read-style.ts';

const DROPPED_TOAST_MS = 8000;
const DROPPED_TEXT_PREVIEW_CHARS = 120;

/** Says that parts of the text became no sound; `source` names the take where a view shows several. */
export function announceDroppedSpeech(dropped: TakeFacts['dropped'] | undefined, source?: string): void {
  if (!dropped || dropped.count <= 0) return;
  const { count } = dropped;
  const text = dropped.text.trim().slice(0, DROPPED_TEXT_PREVIEW_CHARS);
  toast.warning(text ? tr('tts.droppedChunksWithText', { count, text }) : tr('tts.droppedChunks', { count }), {
    duration: DROPPED_TOAST_MS,
    ...(source && { description: source }),
  });
}

/** Where the last take was computed: that is news only when it changes. */
let lastRoutingStatus: string | null = null;

function announceRouting(routing: TakeFacts['routing']): void {
  if (!routing || routing.status === lastRoutingStatus) return;
  const { status, reason } = routing;
  lastRoutingStatus = status;
  if (status === 'cpu_fallback') toast.info(tr('tts.routingFallback', { reason }));
  if (status === 'accelerated' && reason) toast.warning(tr('tts.routingCaveat', { reason }));
}

export function announceResultNotices({ dropped, routing }: GenerateResult): void {
  announceDroppedSpeech(dropped);
  announceRouting(routing);
}

/** A saved voice brings the same words to each take: that they are left out is news only once. */
const toldLeftOut = new Set<string>();

/** Reduces a style to the engine's words and says which of them are left out, and why. */
export async function announceInstructWarnings(style: string, signal: AbortSignal): Promise<string> {
  const { instruct, unsupported, duplicates, conflicts } = await readStyle(style, signal);
  const left = [
    ['tts_errors.ignored_unsupported', unsupported],
    ['tts_errors.ignored_duplicate', duplicates],
    ['tts_errors.ignored_conflict', conflicts],
  ] as const;
  for (const [key, items] of left) {
    const told = `${key}:${items.join()}`;
    if (items.length === 0 || toldLeftOut.has(told)) continue;
    toldLeftOut.add(told);
    const title = tr(key, { items: joinFacts(items.map((item) => describedDetail(tr, item))) });
    toast.warning(title, { description: tr('clone.style') });
  }
  return instruct;
}
