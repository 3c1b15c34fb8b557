/*
 * Walks through the setup steps by name, showing one step's content between a header and a footer
 * with the back and continue buttons. useStepState says whether the current step may be left, and
 * the step content reports back through the callbacks passed to it. State that has to outlive a
 * step is held here, since changing the name remounts everything in the main area. The last step's
 * button doesn't move on but runs enterStudio, which ends in onComplete.
 */
import { joinList } from '#page/i18n/joined.ts';
import { useEffect, useRef, useState, type MouseEvent } from 'react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { ScaleChoice } from '#page/components/settings/scale-choice.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { enterStudio } from './enter-studio.ts';
import { ModelStep } from './model-step.tsx';
import { PrivacyStep } from './privacy-step.tsx';
import { SetupRecovery } from './setup-recovery.tsx';
import { setupSteps, type StepName } from './setup-steps.ts';
import { StepRail } from './step-rail.tsx';
import { StudioStep } from './studio-step.tsx';
import { SystemStep } from './system-step.tsx';
import { useStepState } from './use-step-state.ts';

/**
 * Shared by the content and the footer so that their edges line up. With a margin of 16px, a 500px
 * wide parent gives a column of 468px, unless --column is smaller.
 */
const COLUMN = 'mx-auto w-[min(100%-2*var(--margin),var(--column))]';

/** Leads from a backend that answers to a studio that can speak. What is chosen is kept where the settings keep it. */
export function SetupWizard({ onComplete }: { onComplete: () => void }) {
  const { t } = useTranslation();
  const [name, setName] = useState<StepName>('system');
  // Kept across steps: whoever turns it on in the system step finds the models step advanced too.
  const [advanced, setAdvanced] = useState(false);
  // The last step has its own switch, which starts open. The same toggle beside the title drives
  // either this or the advanced view.
  const [dictationOpen, setDictationOpen] = useState(true);
  const [entering, setEntering] = useState(false);
  // Readiness is that of the shown step alone, so an earlier step that fails later doesn't block
  // this one.
  const { ready, offline, missingModels, troubled, setAsking } = useStepState(name);
  const foot = usePageFoot();
  const pages = usePages();

  // The position is derived from the name, so the two can't disagree: "models" gives 1. The list
  // has an entry for each StepName, so the search finds one.
  const at = setupSteps.findIndex((step) => step.name === name);
  const last = name === 'studio';
  // There the section of dictation is what only some people want.
  const more = last ? dictationOpen : advanced;
  const title = t(setupSteps[at]!.title);
  // Null when nothing is missing, which hides both the line in the models step and the reason on
  // the disabled button.
  const missing = missingModels.length > 0 ? `${t('setup.still_needed')} ${joinList(missingModels)}` : null;
  // The index must lie within the list. Back is disabled at 0, the last step enters the studio
  // instead of going on, and the rail only offers steps up to the current one.
  const go = (step: number) => setName(setupSteps[step]!.name);
  /** The next step's button comes under the pointer: a double click on this one is one step. */
  const once = (act: () => void) => (event: MouseEvent) => event.detail < 2 && act();
  // Both footer buttons stay disabled while this waits, so a second press can't start it again.
  // enterStudio waits for its refreshes to settle, whether they succeed or not, before it calls
  // onComplete.
  const enter = async () => {
    setEntering(true);
    await enterStudio(pages, onComplete);
    setEntering(false);
  };

  // The recovery settings appear only in the first two steps, when asked for or when a check has
  // failed. Main and footer reserve the same scrollbar gutter, so that the buttons stay in line
  // with a scrolling step.
  return (
    <div data-slot="setup-wizard" data-usable="now" className="flex min-w-0 flex-1 flex-col bg-background">
      <header className="title-bar ps-3.5 clear-corner">
        <BrandMark className="size-5" />
        <span className="text-base font-semibold">{t('app.name')}</span>
        {more && (
          <div className="ms-auto flex items-center gap-2">
            <span id="setup-scale" className="text-xs text-muted-foreground max-sm:sr-only">
              {t('preferences.ui_scale')}
            </span>
            <ScaleChoice labelledBy="setup-scale" size="sm" />
          </div>
        )}
      </header>
      {/* Each step begins at its top. */}
      <main
        key={name}
        className="@container/settings min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable_both-edges]"
      >
        <div className={cn(COLUMN, 'grid grid-cols-[minmax(0,1fr)] gap-8 py-6')}>
          <StepRail steps={setupSteps} at={at} onStep={go} />
          <section className="grid grid-cols-[minmax(0,1fr)] gap-6">
            <div className="flex min-h-8 items-center justify-between gap-4">
              <StepTitle>{title}</StepTitle>
              <Toggle
                size="sm"
                className="-me-2"
                pressed={more}
                onPressedChange={last ? setDictationOpen : setAdvanced}
              >
                {t('dub.advanced')}
              </Toggle>
            </div>
            <div className="grid grid-cols-[minmax(0,1fr)] gap-6">
              <SettingsPageTitleContext value={title}>
                {name === 'system' && <SystemStep />}
                {name === 'models' && (
                  <ModelStep advanced={advanced} ready={ready} offline={offline} missing={missing} />
                )}
                {name === 'privacy' && <PrivacyStep onAsking={setAsking} />}
                {last && <StudioStep dictationOpen={dictationOpen} onDictationOpenChange={setDictationOpen} />}
              </SettingsPageTitleContext>
            </div>
            {(name === 'system' || name === 'models') && (advanced || troubled) && <SetupRecovery />}
          </section>
        </div>
      </main>
      <footer ref={foot} className="overflow-hidden border-t py-3 [scrollbar-gutter:stable_both-edges]">
        <div className={cn(COLUMN, 'flex justify-between gap-4')}>
          <Button variant="outline" disabled={at === 0 || entering} onClick={once(() => go(at - 1))}>
            {t('setup.back')}
          </Button>
          <DisabledReason reason={name === 'models' && !ready ? missing : null}>
            {(reason) => (
              <Button
                variant={ready ? 'default' : 'outline'}
                disabled={!ready || entering}
                aria-busy={entering}
                aria-describedby={reason}
                onClick={once(() => (last ? void enter() : go(at + 1)))}
              >
                {entering && <Spinner />}
                {last ? t('setup.enter_studio') : t('setup.continue_ok')}
              </Button>
            )}
          </DisabledReason>
        </div>
      </footer>
    </div>
  );
}

/** Takes the focus with each step, so that reading goes on there. */
function StepTitle({ children }: { children: string }) {
  // The heading's tabIndex of -1 lets a script focus it without adding a stop for the Tab key.
  const title = useRef<HTMLHeadingElement>(null);
  // Runs once per mount. It works for each step only because main is keyed by the step's name;
  // without that key the heading would stay mounted and the focus would not move.
  useEffect(() => title.current?.focus(), []);
  return (
    <h1 ref={title} tabIndex={-1} className="text-xl font-semibold text-balance no-underline">
      {children}
    </h1>
  );
}
