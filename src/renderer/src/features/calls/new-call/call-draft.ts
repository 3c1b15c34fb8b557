import type { NewCallRequest } from '#shared/wire/calls.ts';
import { normalizePhone } from '#page/lib/calls/phone.ts';
import type { FormTexts } from '#page/lib/storage/forms.ts';

export type CallDraft = FormTexts<'new-call'>;

/** What is agreed for one call only: the next one says again that an AI is calling. */
export const NEXT_CALL = { to: '', brief: '', disclosureOn: true, disclosure: null } satisfies Partial<CallDraft>;

/** What was changed while the last call was being placed is meant for the next one. */
export const nextCall = (now: CallDraft, placed: CallDraft): Partial<CallDraft> =>
  Object.fromEntries(
    Object.entries(NEXT_CALL).filter(([key]) => now[key as keyof CallDraft] === placed[key as keyof CallDraft]),
  );

function firstWords({ disclosureOn, disclosure }: CallDraft): Pick<NewCallRequest, 'disclosure'> {
  if (!disclosureOn) return { disclosure: '' };
  const own = disclosure?.trim();
  return own ? { disclosure: own } : {};
}

export const callRequest = (draft: CallDraft): NewCallRequest => ({
  to: normalizePhone(draft.to),
  brief: draft.brief.trim(),
  profile_id: draft.profileId,
  ...firstWords(draft),
  max_minutes: draft.maxMinutes,
});
