/*
 * Holds the order being put together for the batch queue, in a store outside React, and sends it.
 * Components read it with useBatchOrder and write through changeOrder, and plain functions such as
 * sendOrder use the same store. The sending flag guards the order: while it is set, no films are
 * added and no second sending starts. Films that were refused stay in the order for another try.
 */
import { createStore } from 'zustand/vanilla';
import { useStore } from 'zustand';
import { endsAs, FILM_ENDINGS } from '#shared/utils/media-endings.ts';
import { tr } from '#page/i18n/index.ts';
import { joinList } from '#page/i18n/joined.ts';
import { announce } from '#page/lib/announce.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { refreshBatchJobs, type BatchView } from '#page/lib/backend/batch-jobs.ts';
import { toast } from '#page/lib/toast.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { cachedTtsLanguagesSupported } from '#page/lib/languages/language-support.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';

/** What is given to the queue next. It outlasts the page, since many films take a while to hand over. */
interface BatchOrder {
  files: readonly File[];
  /** By name, in the order in which they were chosen. */
  languages: readonly string[];
  /** A saved voice, "preset:…", or empty for the default. */
  voice: string;
  keepBackground: boolean;
  /**
   * Set from the start of sendOrder until the last film has been answered.
   */
  sending: boolean;
  error: string | null;
  view: BatchView;
}

export const emptyOrder: BatchOrder = {
  files: [],
  languages: ['Spanish'],
  voice: '',
  keepBackground: true,
  sending: false,
  error: null,
  view: 'active',
};

export const batchOrder = createStore<BatchOrder>(() => emptyOrder);
export const useBatchOrder = () => useStore(batchOrder);
/**
 * Merges the given fields into the order and leaves the others as they are.
 */
export const changeOrder = (fields: Partial<BatchOrder>): void => batchOrder.setState(fields);

/**
 * The type alone isn't enough, as a browser leaves it empty for files it doesn't recognise. The
 * ending then decides.
 */
const isVideo = ({ name, type }: File) => type.startsWith('video/') || endsAs(name, FILM_ENDINGS);

export function addVideos(files: readonly File[]): void {
  const { files: before, sending } = batchOrder.getState();
  // sendOrder replaces the list of films when it finishes, so a film added meanwhile would be
  // lost.
  if (sending) return;
  const others = files.filter((file) => !isVideo(file)).map(({ name }) => name);
  changeOrder({ files: [...before, ...files.filter(isVideo)] });
  if (others.length > 0) toast.error(tr('batch.not_videos', { files: joinList(others) }));
}

/**
 * A name without a code is left out rather than sent as a gap, so the result can be shorter than
 * the input.
 */
export const languageCodes = (languages: readonly string[]): string[] =>
  languages.flatMap((language) => translationTargetCode(language) ?? []);

/** Hands films over one after the other and gives back those that were refused. */
export async function enqueueVideos(
  files: readonly File[],
  codes: readonly string[],
  voice: string,
  preserve: boolean,
  onFailure: (file: File, error: unknown) => void,
): Promise<File[]> {
  const endActivity = beginAppActivity('batch');
  const failed: File[] = [];
  try {
    // Each film is awaited before the next is sent, so only one upload runs at a time. The inner
    // try lets the loop go on after a refusal, and the outer one ends the activity even if
    // onFailure throws.
    for (const file of files) {
      // An empty voice, which stands for the default, is passed as undefined rather than as an
      // empty string.
      const form = { video: file, langs: codes.join(','), voice_id: voice || undefined, preserve_bg: preserve };
      try {
        await apiJson(batchRoutes.enqueue, { form });
      } catch (error) {
        failed.push(file);
        onFailure(file, error);
      }
    }
  } finally {
    endActivity();
  }
  return failed;
}

export async function sendOrder(): Promise<void> {
  const { files, languages, voice, keepBackground, sending } = batchOrder.getState();
  if (sending || files.length === 0 || languages.length === 0) return;
  // Checked before sending is set, so this early return leaves the order unlocked and the films in
  // place.
  if (!cachedTtsLanguagesSupported(queryClient, 'batch', languages)) {
    changeOrder({ error: tr('languagePicker.chooseSupported') });
    return;
  }
  changeOrder({ sending: true, error: null });
  let error: string | null = null;
  const failed = await enqueueVideos(files, languageCodes(languages), voice, keepBackground, ({ name }, cause) => {
    // Keeps only the first failure, since the order has room for one message.
    error ??= tr('batch.enqueue_failed', { name, message: describeError(cause) });
  });
  // One update unlocks the order and leaves just the refused films in it. With 5 films and 2
  // refused, 2 stay listed and the count announced is 3.
  changeOrder({ files: failed, error, view: 'active', sending: false });
  const count = files.length - failed.length;
  if (count > 0) announce(tr('batch.enqueued', { count }));
  void refreshBatchJobs();
}
