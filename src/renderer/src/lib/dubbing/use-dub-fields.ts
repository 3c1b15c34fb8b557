import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { dubSession } from './dub-session.ts';
import type { DubSession } from './session-fields.ts';

/** These fields of the session. What reads them isn't drawn anew while somebody types into a line. */
export const useDubFields = <Field extends keyof DubSession>(...fields: Field[]): Pick<DubSession, Field> =>
  useStore(
    dubSession,
    useShallow(
      (session) => Object.fromEntries(fields.map((field) => [field, session[field]])) as Pick<DubSession, Field>,
    ),
  );

export const useDubHasLines = (): boolean => useStore(dubSession, ({ segments }) => segments.length > 0);
