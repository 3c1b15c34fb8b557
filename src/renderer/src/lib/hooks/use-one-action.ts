import { useRef, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '../api/api-error.ts';

export interface Action<Name> {
  /** Tells it from the others, where there are several. */
  name: Name | undefined;
}

export interface ActionFailure<Name = string> extends Action<Name> {
  error: unknown;
  /** For people. */
  reason: string;
}

interface State<Name> {
  running?: Action<Name>;
  done?: Action<Name>;
  failure?: ActionFailure<Name>;
}

/**
 * What can be done in one place, one thing at a time, and how the last one went. An action goes on when its place is left;
 * requests that nobody needs by then are for `useOneRequest`.
 */
export function useOneAction<Name extends string = string>() {
  const held = useRef(false);
  const [state, setState] = useState<State<Name>>({});
  const { running, done, failure } = state;

  /** Gives what went wrong, if anything did. What comes while another action runs is dropped. */
  async function run(work: () => Promise<unknown>, name?: Name): Promise<ActionFailure<Name> | 'busy' | undefined> {
    if (held.current) return 'busy';
    held.current = true;
    setState({ running: { name } });
    try {
      await work();
      setState({ done: { name } });
      return undefined;
    } catch (error) {
      const failed = { name, error, reason: describeError(error) || tr('common.error') };
      setState({ failure: failed });
      return failed;
    } finally {
      held.current = false;
    }
  }

  return {
    run,
    busy: running !== undefined,
    running: running?.name ?? null,
    done,
    failure,
    /** For when somebody edits what was saved. */
    forget: () => setState((now) => (now.done ? {} : now)),
    /** Takes back only the failure that this drawing shows, never a newer one. */
    dismiss: () => setState((now) => (now.failure && now.failure === failure ? {} : now)),
  };
}

export type OneAction<Name extends string = string> = ReturnType<typeof useOneAction<Name>>;
