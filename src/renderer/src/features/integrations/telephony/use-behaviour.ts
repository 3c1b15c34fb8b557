import { useState } from 'react';
import type { CallSettings } from '#shared/wire/calls.ts';
import type { TwilioState } from '#shared/wire/telephony.ts';
import { useTranslation } from '#page/i18n/index.ts';

type Behaviour = Pick<TwilioState, 'voice_id' | 'engine' | 'greeting'> &
  Pick<CallSettings, 'inbound_mode' | 'disclosure_template'>;

/** What callers hear, as it is typed; the greeting's test hears it before it is saved. */
export function useBehaviour({ voice_id, engine, greeting }: TwilioState, settings: CallSettings | undefined) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState<Partial<Behaviour>>({});
  const values: Behaviour = {
    voice_id,
    engine,
    greeting,
    inbound_mode: settings?.inbound_mode ?? 'greeting',
    // Word for word what calls begin with as long as nothing else is saved.
    disclosure_template: settings?.disclosure_template || t('calls.disclosure_default'),
    ...typed,
  };
  return {
    values,
    change: (part: Partial<Behaviour>) => setTyped((known) => ({ ...known, ...part })),
    /** What is saved shows again. */
    reset: () => setTyped({}),
  };
}

export type BehaviourDraft = ReturnType<typeof useBehaviour>;
