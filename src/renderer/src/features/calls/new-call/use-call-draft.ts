import { useEffect, useEffectEvent, useState } from 'react';
import type { CallRecord, CallSettings, NewCallRequest } from '#shared/wire/calls.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { prepareCall, preparedCall } from '#page/lib/calls/prepared-call.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { callerName, renderDisclosure } from '#shared/utils/call-disclosure.ts';
import { canCallWith } from '#shared/utils/calling-voice.ts';
import { placedWith } from '../use-start-call.ts';
import { type CallDraft, NEXT_CALL, nextCall, noticeOf } from './call-draft.ts';

/** The next call, as it is typed, handed over by another page, or made of an earlier one. */
export function useCallDraft(settings: CallSettings | null | undefined) {
  const { t } = useTranslation();
  const { texts: stored, set } = useDraft('new-call', '');
  // Not stored until the next call is prepared: whoever comes back later to an empty form finds the notice on again.
  const [notice, keepNotice] = useState<ReturnType<typeof noticeOf>>();
  const texts = { ...stored, ...notice };
  const change = (draft: Partial<CallDraft>) => {
    set({ ...notice, ...draft });
    keepNotice(undefined);
  };
  const takePrepared = useEffectEvent(() => {
    const prepared = preparedCall();
    if (prepared) set({ ...NEXT_CALL, ...prepared });
    prepareCall(null);
  });
  useEffect(() => takePrepared(), []);

  const { data: profiles = [] } = useProfiles();
  const voices = profiles.filter(canCallWith);
  const voice = voices.find(({ id }) => id === texts.profileId) ?? voices[0];
  const savedWords = settings?.disclosure_template?.trim();
  /** The first words that the settings have, as they will be said. */
  const caller = callerName(settings?.user_name, voice);
  const usualWords = t(caller ? 'calls.disclosure_default' : 'calls.disclosure_unnamed');
  const firstWords = renderDisclosure(savedWords || usualWords, caller);

  return {
    draft: { ...texts, profileId: voice?.id ?? '' },
    change,
    voices,
    firstWords,
    /** Where none are saved, the backend knows no others than its own, which may be in another language. */
    withFirstWords: (request: NewCallRequest): NewCallRequest =>
      settings && !savedWords ? { disclosure: firstWords, ...request } : request,
    /** For when the call is placed that was drafted here. */
    goOn: () =>
      set((now) => {
        keepNotice((kept) => kept ?? noticeOf(now));
        return nextCall(now, stored);
      }),
    /** Some backends leave out an empty brief. */
    repeat: ({ id, brief, profile_id, max_minutes }: CallRecord) =>
      change({
        to: placedWith(id)?.to ?? '',
        brief: brief ?? '',
        profileId: profile_id ?? texts.profileId,
        maxMinutes: max_minutes ?? placedWith(id)?.max_minutes ?? texts.maxMinutes,
      }),
  };
}
