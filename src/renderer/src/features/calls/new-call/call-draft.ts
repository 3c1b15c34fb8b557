import type { NewCallRequest } from '#shared/wire/calls.ts';
import { normalizePhone } from '#page/lib/calls/phone.ts';
import type { FormTexts } from '#page/lib/storage/forms.ts';

export type CallDraft = FormTexts<'new-call'>;

/** Says in the usual words that an AI is calling. */
const USUAL_NOTICE = { disclosureOn: true, disclosure: null } satisfies Partial<CallDraft>;

/** Whom a call is to, and what about, is for one call only. Whoever begins anew finds the usual notice as well. */
export const NEXT_CALL = { to: '', brief: '', ...USUAL_NOTICE } satisfies Partial<CallDraft>;

/** How the call begins: this stays for the next one, as long as somebody goes on calling. */
export const noticeOf = ({ disclosureOn, disclosure }: CallDraft): Pick<CallDraft, keyof typeof USUAL_NOTICE> => ({
  disclosureOn,
  disclosure,
});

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
