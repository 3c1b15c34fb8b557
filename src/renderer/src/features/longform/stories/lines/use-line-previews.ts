/*
 * Speaks one line by itself on request and keeps the recording for as long as it fits the draft. A
 * request runs through useOneRequest; its audio is stored together with the draft it was made
 * from, and each render compares that draft with the present one. The previews object is memoised
 * and calls speak and stop through a ref, so that it need not be rebuilt whenever the draft
 * changes.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import type { LongformDraft, StoryTrack } from '#page/lib/longform/draft.ts';
import { previewStoryLine } from '#page/lib/longform/story-takes.ts';
import { storyVoicesReady } from '#page/lib/longform/story-voices.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { isSameSound } from '../same-sound.ts';

export interface LinePreviews {
  /** The line that is being spoken. */
  speaking: string | null;
  /** The line that has been, for as long as it would sound the same. */
  spoken: { id: string; url: string } | null;
  /** Whether a line can be heard by itself. */
  canSpeak: (line: StoryTrack) => boolean;
  speak: (id: string) => void;
  stop: () => void;
}

interface PreviewOptions {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  canSynthesize: boolean;
  onBusy?: ((busy: boolean) => void) | undefined;
}

/** Has single lines of the story spoken, one at a time. */
export function useLinePreviews({ draft, profiles, canSynthesize, onBusy }: PreviewOptions) {
  const { run, stop, busy, failure, dismiss } = useOneRequest(onBusy);
  const [asked, setAsked] = useState<string | null>(null);
  const [made, setMade] = useState<{ of: LongformDraft; id: string; audio: Blob }>();
  // Worked out on each render, so no edit has to clear the recording. Once a field that matters to
  // the sound is replaced, heard is null and there is no audio left to give a URL to.
  const heard = made && isSameSound(made.of, draft) ? made : null;
  const heardId = heard?.id;
  const url = useObjectUrl(heard?.audio);

  const speak = (id: string) => {
    const line = draft.lines.find((one) => one.id === id);
    if (!line) return;
    run(async (signal) => {
      setAsked(id);
      setMade(undefined);
      const audio = await previewStoryLine(draft, line, signal, profiles);
      // The draft kept here is the one that was spoken. If somebody edits the lines while the
      // request runs, the audio still arrives but does not count as heard.
      return () => setMade({ of: draft, id, audio });
    });
  };
  const latest = useRef({ speak, stop });
  useLayoutEffect(() => void (latest.current = { speak, stop }));

  const { cast, voice, voiceCast } = draft;
  // The id that was asked for last stays in state after the request ends, so it counts only while
  // busy.
  const speaking = busy ? asked : null;
  const previews = useMemo<LinePreviews>(
    () => ({
      speaking,
      spoken: heardId && url ? { id: heardId, url } : null,
      // The line is checked as a story of its own, so a missing voice elsewhere does not matter.
      // As draft.lines is not used here, it need not be a dependency.
      canSpeak: (line) => canSynthesize && storyVoicesReady({ lines: [line], cast, voice, voiceCast }, profiles),
      speak: (id) => latest.current.speak(id),
      stop: () => latest.current.stop(),
    }),
    [speaking, heardId, url, canSynthesize, cast, voice, voiceCast, profiles],
  );
  return { previews, failure, dismiss };
}
