/*
 * Lets the person choose between an agent and an engine as translator, and shows the settings that
 * belong to the choice. The choice has no field of its own: it is read from the session's quality,
 * in which 'agent' stands beside the engine's own values. Picking a translator therefore writes
 * the quality, and the lower part then swaps between the agent's instructions and the engine's
 * quality bar with its switches.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Bot } from 'lucide-react';
import { Field, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { TranslationQuality } from '#page/lib/dubbing/session-fields.ts';
import { setDubQuality, setDubTranslationOptions } from '#page/lib/dubbing/session-settings.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import type { TranslationEngine } from '#shared/wire/engines.ts';
import { ChoiceBar } from '../sidebar/choice-bar.tsx';
import { DubHint } from '../sidebar/dub-hint.tsx';
import { DubTranslationToggles } from './translation-toggles.tsx';

/**
 * Leaves out 'agent', so that the value restored for the engine can't choose the agent again.
 */
export type EngineQuality = Exclude<TranslationQuality, 'agent'>;

/**
 * The bar shows them in this order, and each value also completes the key of its label, as 'fast'
 * does in `settings.translate_fast`. `satisfies` refuses a name that isn't an engine's quality,
 * but doesn't notice one that is left out.
 */
const QUALITIES = ['fast', 'autofit', 'cinematic'] as const satisfies EngineQuality[];

export interface TranslatorProps {
  locked: boolean;
  /**
   * While undefined, the engine can't be chosen and a general word stands in for its name.
   */
  provider: TranslationEngine | undefined;
  /** The agent program that was chosen. */
  agentLabel: string | undefined;
  /**
   * When false, the agent can't be picked, but a session whose quality is already 'agent' still
   * shows it as the chosen one.
   */
  agentAvailable: boolean;
  /** What the engine goes back to after an agent. */
  engineQuality: EngineQuality;
}

/** Who translates, and how well. */
export function Translator({ locked, provider, agentLabel, agentAvailable, engineQuality }: TranslatorProps) {
  const { t } = useTranslation();
  const { quality } = useDubFields('quality');
  // With 'cinematic' the engine is shown as chosen. Picking the agent writes 'agent' over that, so
  // the session's field no longer tells which quality the engine had; the way back relies on
  // `engineQuality` from the parent.
  const byAgent = quality === 'agent';
  const engine = provider?.display_name ?? t('engineSidebar.translation');
  // Serves twice: as part of the title on the agent's choice and as the hint below once the agent
  // is chosen.
  const agent = agentLabel ? t('dub.agent_cli_desc', { agent: agentLabel }) : t('dub.agent_quality_desc');
  return (
    <>
      <ChoiceBar
        label={t('about.translator')}
        value={byAgent ? 'agent' : 'engine'}
        choices={[
          {
            value: 'agent',
            title: joinFacts([t('dub.translate_with_agent'), agent]),
            disabled: !agentAvailable,
            label: (
              <>
                <Bot aria-hidden />
                {t('dub.translator_agent')}
              </>
            ),
          },
          {
            value: 'engine',
            title: engine,
            disabled: !provider,
            label: <span className="truncate">{engine}</span>,
          },
        ]}
        disabled={locked}
        onChange={(next) => setDubQuality(next === 'agent' ? 'agent' : engineQuality)}
      />
      {byAgent ? (
        <>
          <DubHint>{agent}</DubHint>
          <Instructions locked={locked} />
        </>
      ) : (
        <>
          <div className="grid grid-cols-[minmax(0,1fr)] gap-1.5">
            <ChoiceBar
              label={t('settings.translate_quality')}
              hint={t('settings.translate_quality_desc')}
              value={quality}
              choices={QUALITIES.map((value) => ({ value, label: t(`settings.translate_${value}`) }))}
              disabled={locked}
              onChange={setDubQuality}
            />
            <DubHint>{t('settings.translate_quality_desc')}</DubHint>
          </div>
          <DubTranslationToggles locked={locked} provider={provider} />
        </>
      )}
    </>
  );
}

const LONGEST = 5000;

/** Engines take no wishes; an agent follows them in translating and in fitting lines to their time. */
function Instructions({ locked }: { locked: boolean }) {
  const { t } = useTranslation();
  // May be unset. The field then gets an empty text instead of undefined, which keeps it
  // controlled from the first letter on.
  const { translationInstructions } = useDubFields('translationInstructions');
  return (
    <Field disabled={locked}>
      <FieldLabel>{t('dubStyle.label')}</FieldLabel>
      <FieldTextarea
        id="dub-translation-instructions"
        rows={3}
        dir="auto"
        maxLength={LONGEST}
        value={translationInstructions ?? ''}
        onValueChange={(text) => setDubTranslationOptions({ translationInstructions: text })}
      />
      <FieldHint>{t('dubStyle.help')}</FieldHint>
    </Field>
  );
}
