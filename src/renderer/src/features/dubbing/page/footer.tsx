/*
 * Swaps the foot of the page between two states: the buttons for the next steps, and the progress
 * of the running one with a way to cancel it. Both states mark their elements with data-step,
 * which lets the footer carry keyboard focus across the swap. The buttons take their limits from
 * the translator, the line facts, the speech readiness and the incremental plan, and hand the work
 * to the shared commands. What those commands change in the session then brings up the other
 * state.
 */
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { ChevronDown, Languages, Play, RefreshCw, Sparkles } from 'lucide-react';
import { useLayoutEffect, useRef, useState, type FocusEvent, type ReactNode, type RefObject } from 'react';
import { DisabledReason, firstReason } from '#page/components/disabled-reason.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Menu, MenuContent, MenuRadioGroup, MenuRadioItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { dubSession, useDub, useDubCancelling, useDubSession } from '#page/lib/dubbing/dub-session.ts';
import { linesLeftInSource } from '#page/lib/dubbing/progress.ts';
import { cancelDub } from '#page/lib/dubbing/steps/stop.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { useCrowded } from '#page/lib/layout/use-crowded.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import { useIncrementalPlan } from '../view/incremental-plan.ts';
import { useLineFacts } from '../view/line-facts.ts';
import { isBusy, progressPercent, stageKey } from '../view/stage.ts';
import { chooseTranslationAgent } from './work/agents.ts';
import { generateTargets, allTranslated, translateTargets } from './work/commands.ts';
import { waitsForTranslation } from './work/targets.ts';
import type { Translator } from './work/translator.ts';

/** The next step, or how far the one at work has come. */
export function Footer({ translator }: { translator: Translator }) {
  const busy = useDub(isBusy);
  const cancelling = useDubCancelling();
  // Cancelling counts as working too, so the next steps do not come back while a stop is still
  // under way.
  const working = busy || cancelling;
  const foot = usePageFoot();
  useCrowded(foot);
  const keepFocus = useKeptFocus(foot, working);
  return (
    <footer
      ref={foot}
      className="relative flex min-h-14 shrink-0 flex-wrap items-center justify-end gap-2 border-t px-(--lines-margin) py-2"
      {...keepFocus}
    >
      {working ? <Working /> : <NextSteps translator={translator} />}
    </footer>
  );
}

/** Marks the button of a step, and what stands in its place while the step works. */
const STEP = 'data-step';

/**
 * A step's button goes when it is pressed, and comes back after the step: whoever has pressed it with the keyboard stays
 * there. The focus doesn't go to "Cancel", where a key that is held for too long would press that.
 */
function useKeptFocus(foot: RefObject<HTMLElement | null>, working: boolean) {
  // The data-step name of the button that last had focus, or null once focus has moved out of the
  // footer. A ref is enough, as nothing drawn depends on it.
  const step = useRef<string | null>(null);
  // Runs after the swap is in the DOM and before it is painted. Removing the focused button leaves
  // focus on the body; if it is anywhere else, the user has moved on and focus is not taken from
  // them.
  useLayoutEffect(() => {
    if (step.current === null || document.activeElement !== document.body) return;
    // After pressing the button marked "generate", focus goes to the output with the empty mark
    // while the step works, then back to the first enabled element marked "generate". Two buttons
    // can carry that mark, and a disabled one is passed over.
    const wanted = working ? `[${STEP}=""]` : `[${STEP}="${step.current}"]`;
    foot.current?.querySelector<HTMLElement>(`${wanted}:not(:disabled)`)?.focus();
  }, [foot, working]);
  return {
    // The output's mark is an empty string and the cancel button has none; both are falsy, so
    // focusing either keeps the name of the step to return to.
    onFocus: ({ target }: FocusEvent) => (step.current = target.getAttribute(STEP) || step.current),
    // A blur without a related target also happens when the focused button is removed or the
    // window loses focus, so it must not clear the step. Only a move to an element outside the
    // footer does.
    onBlur: ({ relatedTarget }: FocusEvent) => {
      if (relatedTarget && !foot.current?.contains(relatedTarget)) step.current = null;
    },
  };
}

/**
 * Cancel is disabled during an import and once a stop has been requested. The output can take
 * focus from script but not from the Tab key, which is what its tabIndex of -1 is for.
 */
function Working() {
  const { t, i18n } = useTranslation();
  const session = useDubSession();
  const cancelling = useDubCancelling();
  const { batchProgress: batch, phase } = session;
  // Null means the extent is unknown: the bar then fills the width and pulses, and no number is
  // shown. The attribute for this becomes undefined otherwise, because data-unknown="false" would
  // still match the style.
  const percent = progressPercent(session);
  return (
    <>
      <span
        aria-hidden
        className="absolute start-0 -top-px h-0.5 bg-primary transition-[width] duration-200 data-unknown:w-full data-unknown:animate-pulse"
        data-unknown={percent === null || undefined}
        style={percent === null ? undefined : { width: `${percent}%` }}
      />
      <Spinner />
      <output data-step="" tabIndex={-1} className="me-auto min-w-0 truncate">
        {batch && (
          <span className="text-muted-foreground tabular-nums">
            {joinFacts([`${batch.current}/${batch.total}`, languageLabel(batch.language, i18n.language)])} ·{' '}
          </span>
        )}
        <span className="font-medium">{t(stageKey(session))}</span>
        {percent !== null && <span className="text-muted-foreground tabular-nums"> {inPercent(percent)}</span>}
      </output>
      <Button variant="outline" disabled={phase === 'importing' || cancelling} onClick={onFirstClick(cancelDub)}>
        {t('common.cancel')}
      </Button>
    </>
  );
}

function NextSteps({ translator }: { translator: Translator }) {
  const { t, i18n } = useTranslation();
  const { code, target, targets, ready, reach } = translator;
  const [asking, setAsking] = useState(false);
  // Counted at the moment of the press and kept, so the question in the dialog has its number
  // while it is open.
  const [missing, setMissing] = useState(0);
  const recovery = useDub((session) => session.recovery !== null);
  const quality = useDub((session) => session.quality);
  const facts = useLineFacts(code);
  const speechMissing = useTtsReadiness() !== null;
  // How many of the target languages could be spoken now. It only changes the label: from 2
  // upwards the button names the number.
  const speakable = useDub((session) => targets.filter((one) => !waitsForTranslation(session, one, reach)).length);
  const plan = useIncrementalPlan(code);
  // Removed lines count as changes too: 3 stale lines and 1 removed one make 4, and without a plan
  // it is 0. Above 0, the button for the changed lines appears and the full generation steps back
  // to an outline.
  const changed = plan ? plan.stale.length + plan.removed : 0;
  // The length is checked because every() is true for an empty list, which would make a dub
  // without targets look spoken.
  const spoken = useDub(({ tracks }) => targets.length > 0 && targets.every((one) => tracks.includes(one.code)));
  // Null means that translating is possible; otherwise the text explains the disabled button.
  const reason = firstReason([
    [recovery, t('disabledReason.recovery_pending')],
    [facts.count === 0, t('disabledReason.segments_required')],
    [!code, t('disabledReason.language_required')],
    [!ready, t('disabledReason.translation_not_ready')],
  ]);
  const cannotSpeak = recovery || speechMissing || !code;
  // With several targets, generating includes translating, so the translator must be ready unless
  // all of them are translated already. A single target is not held to this, since generate asks
  // about its untranslated lines instead.
  const cannotTranslateAll = targets.length > 1 && !ready && !allTranslated(translator);
  // Differs from the reasons above in what it needs: speech and some text are required, while the
  // translator matters only in the case of several languages.
  const silence = firstReason([
    [recovery, t('disabledReason.recovery_pending')],
    [speechMissing, t('engines.none_ready_title')],
    [!code, t('disabledReason.language_required')],
    [facts.blank, t('disabledReason.text_required')],
    [cannotTranslateAll, t('disabledReason.translation_not_ready')],
  ]);
  // Asks first when a single target still has lines in the source language. With 4 such lines the
  // dialog opens and generation waits for the confirmation; with 0 it starts at once.
  function generate() {
    // Several languages are translated on the way.
    const left = code && targets.length <= 1 ? linesLeftInSource(dubSession.getState(), code) : 0;
    setMissing(left);
    if (left > 0) setAsking(true);
    else void generateTargets(translator);
  }
  return (
    <>
      {plan && (
        <span className="me-auto text-muted-foreground tabular-nums in-data-crowded:min-w-24 in-data-crowded:flex-1 in-data-crowded:leading-4">
          {changed > 0
            ? t('dub.segments_changed', { count: changed })
            : t('dub.all_up_to_date', { count: plan.fresh.length })}
        </span>
      )}
      {quality !== 'agent' && (
        <DisabledReason reason={reason}>
          {(descriptionId) => (
            <Button
              variant="ghost"
              disabled={reason !== null}
              aria-describedby={descriptionId}
              title={t('dub.translate_all')}
              data-step="translate"
              onClick={() => void translateTargets(translator)}
            >
              <Languages aria-hidden />
              <span className="in-data-crowded:sr-only">{t('dub.translate_all')}</span>
            </Button>
          )}
        </DisabledReason>
      )}
      <AgentTranslation translator={translator} disabled={recovery || facts.count === 0 || !code} />
      <DisabledReason reason={silence}>
        {(descriptionId) => (
          <Button
            variant={spoken || changed > 0 ? 'outline' : 'default'}
            disabled={silence !== null}
            aria-describedby={descriptionId}
            data-step="generate"
            onClick={onFirstClick(generate)}
          >
            <Play aria-hidden className="solid" />
            {speakable > 1 ? t('dub.generate_dub_multi', { count: speakable }) : t('dub.generate_dub')}
          </Button>
        )}
      </DisabledReason>
      {plan && changed > 0 && (
        <Button
          disabled={cannotSpeak}
          data-step="generate"
          onClick={onFirstClick(() => generateTargets(translator, plan.stale))}
        >
          <RefreshCw aria-hidden />
          {t('dub.regen_changed', { count: changed })}
        </Button>
      )}
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={t('dub.generate_dub')}
        description={t('dub.untranslated_confirm', { count: missing, language: languageLabel(target, i18n.language) })}
        confirmLabel={t('dub.generate_dub')}
        destructive={false}
        onConfirm={() => void generateTargets(translator)}
      />
    </>
  );
}

/** By a program of this computer where there is one, else by the backend's own language model. */
function AgentTranslation({ translator, disabled }: { translator: Translator; disabled: boolean }) {
  const { t } = useTranslation();
  const quality = useDub((session) => session.quality);
  const agentCli = useDub((session) => session.agentCli);
  const { agent, agents, skilled, lookingForAgents } = translator;
  // The given props are spread last, so each case below can override the variant or add a title
  // while the click and the label stay the same.
  const button = (props: ButtonProps, icon: ReactNode = <Sparkles aria-hidden />) => (
    <Button variant="ghost" data-step="agent" onClick={() => void translateTargets(translator, true)} {...props}>
      {icon}
      <span className="in-data-crowded:sr-only">{t('dub.translate_with_agent')}</span>
    </Button>
  );
  // The order matters: while the search for agents is still running, a spinner is shown before
  // anything is said about their absence. After that a skilled translator can do the work without
  // an agent, and only when neither is there does the button explain why it is disabled.
  if (!agent) {
    if (lookingForAgents) return button({ disabled: true }, <Spinner />);
    if (skilled)
      return button({
        disabled,
        title: t('dub.agent_quality_desc'),
        variant: quality === 'agent' ? 'secondary' : 'ghost',
      });
    return (
      <DisabledReason reason={t('dub.no_local_agents')}>
        {(descriptionId) => button({ disabled: true, 'aria-describedby': descriptionId })}
      </DisabledReason>
    );
  }
  // Highlighted only if the session names this very agent; having one available is not enough.
  const variant = agentCli === agent.id ? 'secondary' : 'ghost';
  return (
    <span className="flex">
      {button({
        disabled,
        variant,
        title: t('dub.agent_cli_desc', { agent: agent.label }),
        className: 'rounded-e-none pe-1.5',
      })}
      <Menu>
        <MenuTrigger
          disabled={disabled}
          render={
            <Button
              variant={variant}
              size="icon"
              className="w-7 rounded-s-none"
              aria-label={t('dub.choose_translation_agent')}
              title={agent.label}
            />
          }
        >
          <ChevronDown aria-hidden />
        </MenuTrigger>
        <MenuContent side="top" align="end">
          <MenuRadioGroup
            value={agent.id}
            onValueChange={(id) => {
              // The menu returns only an id, so the full agent is looked up again; an id that is
              // no longer in the list changes nothing.
              const next = agents.find((one) => one.id === id);
              if (next) chooseTranslationAgent(next);
            }}
          >
            {agents.map(({ id, label, version }) => (
              <MenuRadioItem key={id} value={id} closeOnClick>
                {label}
                <span className="text-muted-foreground">{version}</span>
              </MenuRadioItem>
            ))}
          </MenuRadioGroup>
        </MenuContent>
      </Menu>
    </span>
  );
}
