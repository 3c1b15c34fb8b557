import { useEffect, useState } from 'react';
import { createStore } from 'zustand/vanilla';
import { useStore } from 'zustand';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { applyDescription } from '#page/lib/voices/design-draft.ts';
import { changeDesignDraft, onDraftHandedOver, readDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import * as designRoutes from '#shared/wire/routes/design.ts';

const QUIET_MS = 450;

export interface DescriptionState {
  pending: boolean;
  failed: boolean;
  /** Whether any of the words has set a detail. */
  matched: boolean;
  unmatched: readonly string[];
}

export interface DescriptionReader extends DescriptionState {
  /** Reads the details out of the words once the typing rests. */
  describe: (text: string) => void;
  /** The same at once. */
  reset: (text: string) => void;
}

const READ: DescriptionState = { pending: false, failed: false, matched: true, unmatched: [] };

/** An answer counts only for the words that still stand there. */
const apply = (attrs: unknown, described: string) =>
  changeDesignDraft((draft) =>
    draft.description.trim() === described ? applyDescription(draft, attrs, described) : draft,
  );

function createReader() {
  const store = createStore<DescriptionState>(() => READ);
  let current: AbortController | undefined;

  function cancel(): void {
    current?.abort();
    current = undefined;
    store.setState(READ);
  }
  async function ask(description: string, signal: AbortSignal): Promise<void> {
    try {
      const answer = await apiJson(designRoutes.describe, { json: { description }, signal });
      if (signal.aborted) return;
      apply(answer.attrs, description);
      const { matched = [], unmatched = [] } = answer;
      store.setState({ ...READ, matched: matched.length > 0, unmatched });
    } catch (error) {
      if (!signal.aborted && !isAbortError(error)) store.setState({ ...READ, failed: true });
    }
  }
  function read(text: string, wait: number): void {
    cancel();
    const description = text.trim();
    if (!description) return;
    const { signal } = (current = new AbortController());
    store.setState({ pending: true });
    const timer = setTimeout(() => void ask(description, signal), wait);
    signal.addEventListener('abort', () => clearTimeout(timer));
  }
  return {
    store,
    cancel,
    describe: (text: string) => read(text, QUIET_MS),
    reset: (text: string) => {
      read(text, 0);
      if (!text.trim()) apply({}, '');
    },
  };
}

/** Has the backend read the details of a voice out of its description. */
export function useDescription(): DescriptionReader {
  const [{ store, cancel, describe, reset }] = useState(createReader);
  useEffect(() => {
    // Whoever left in the middle of a change comes back to words that nobody has read.
    const { description, profileId } = readDesignDraft();
    if (description.trim() && profileId === null) reset(description);
    const stop = onDraftHandedOver(cancel);
    return () => {
      stop();
      cancel();
    };
  }, [reset, cancel]);
  return { ...useStore(store), describe, reset };
}
