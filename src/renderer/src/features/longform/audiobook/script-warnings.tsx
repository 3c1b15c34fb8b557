/*
 * Gathers what the script check needs from the draft, the voice profiles and the active engine,
 * and passes the findings on to be worded and shown.
 */
import { useMemo } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { validateScript } from '#page/lib/longform/script-analysis.ts';
import { engineShortName, expressionCaps } from '#page/speech/generation/expression-caps.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { ValidationWarnings } from './validation-warnings.tsx';

interface ScriptWarningsProps {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  onDismiss: () => void;
}

/** Checks the manuscript against the cast, the voices that there are and what the engine can do. */
export function ScriptWarnings({ draft: { script, voiceCast }, profiles, onDismiss }: ScriptWarningsProps) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  // While no engine is known, this is false and no emotion is reported as ignored.
  const unfeeling = activeTts !== undefined && expressionCaps(activeTts).emotion === 'none';
  // An empty short name gives way to a general label, so that null stays the sign for an engine
  // that does express emotion.
  const emotionIgnoredBy = unfeeling ? engineShortName(activeTts) || t('engineSidebar.tts') : null;
  // Names whose cast entry is empty are left out and so count as not mapped.
  const warnings = useMemo(
    () =>
      validateScript(script, {
        mappedNames: Object.keys(voiceCast).filter((name) => voiceCast[name]),
        profileIds: profiles.map(({ id }) => id),
        emotionIgnoredBy,
      }),
    [script, voiceCast, profiles, emotionIgnoredBy],
  );
  return <ValidationWarnings warnings={warnings} onDismiss={onDismiss} />;
}
