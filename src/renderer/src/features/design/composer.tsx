/*
 * Lays out the controls beneath the script and decides which main button stands there. The
 * blocker, the reading state and the generate callback come from the parent, while the text comes
 * from the shared draft store and the busy state from the generation provider. An 'engine' blocker
 * replaces the generate button with engine setup. Other blockers keep the button but put a notice
 * above the row, and the button points at that notice by id.
 */
import { TakeFailure } from '#page/speech/composer/take-failure.tsx';
import { useId } from 'react';
import { DisabledReason, firstReason } from '#page/components/disabled-reason.tsx';
import { EngineSetupButton, EngineSetupStatus, SetUpLink } from '#page/components/models/engine-notice.tsx';
import { useEngineSetup } from '#page/components/models/use-engine-setup.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { designDraftStore, useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { GenerateAction } from '#page/speech/composer/generate-action.tsx';
import { ComposerLanguage } from '#page/speech/composer/language.tsx';
import { QualityControls } from '#page/speech/composer/quality-controls.tsx';
import { QualityOffer } from '#page/speech/composer/quality-offer.tsx';
import { VoiceControls } from '#page/speech/composer/voice-controls.tsx';
import { useIsGenerating, type DesignBlocker } from '#page/speech/generation/generation-provider.tsx';

interface DesignComposerProps {
  blocker: DesignBlocker | null;
  /** The description is still being read. */
  describing: boolean;
  onGenerate: () => void;
}

/** Everything that shapes the next take but the voice, and the one button that makes it. */
export function DesignComposer({ blocker, describing, onGenerate }: DesignComposerProps) {
  const { t } = useTranslation();
  const isGenerating = useIsGenerating();
  // Whitespace alone counts as nothing written, so a script of three spaces still gives false
  // here.
  const written = useDesignDraft(({ text }) => text.trim() !== '');
  const setup = useEngineSetup('design');
  const noticeId = useId();
  const needsSetup = blocker === 'engine' && !isGenerating;
  // At most one of needsSetup and noticed is true, which lets both elements share noticeId without
  // a duplicate in the page. An idle 'engine' gives true and false, an idle 'cloning' gives false
  // and true, and while a take is being made both are false.
  const noticed = blocker !== null && !needsSetup && !isGenerating;
  // A notice already says what is in the way, so its case stands ahead of the missing text and the
  // reading. In that case the button is also given noticeId instead of reasonId.
  const reason = firstReason([
    [isGenerating || noticed, ''],
    [!written, t('disabledReason.text_required')],
    [describing, t('preferences.loading')],
  ]);
  return (
    <section className="@container/composer grid grid-cols-[minmax(0,1fr)] gap-3">
      {needsSetup && <EngineSetupStatus setup={setup} id={noticeId} />}
      {noticed && <DesignNotice id={noticeId} blocker={blocker} />}
      {!isGenerating && <TakeFailure />}
      <div className="flex flex-wrap items-center gap-2 @min-[30rem]/composer:flex-nowrap">
        <div className="flex flex-wrap items-center @min-[30rem]/composer:shrink-0">
          <ComposerLanguage />
          <span aria-hidden className="mx-1.5 h-5 w-px bg-border" />
          <QualityControls disabled={isGenerating} />
          <VoiceControls script={designDraftStore} />
        </div>
        <div className="ms-auto min-w-0">
          {needsSetup ? (
            <EngineSetupButton setup={setup} primary />
          ) : (
            <DisabledReason reason={reason}>
              {(reasonId) => (
                <GenerateAction
                  ready={blocker === null && written && !describing}
                  reasonId={noticed ? noticeId : reasonId}
                  tellsShare
                  onGenerate={onGenerate}
                />
              )}
            </DisabledReason>
          )}
        </div>
      </div>
      {!needsSetup && !isGenerating && <ScriptQualityOffer />}
    </section>
  );
}

/**
 * The length is read in a component of its own, so that typing need not render the whole composer
 * for each new length. It is counted after trimming: ' Hi ' gives 2.
 */
function ScriptQualityOffer() {
  return <QualityOffer scriptLength={useDesignDraft(({ text }) => text.trim().length)} />;
}

/** Why this voice can't speak now, and the next step. */
function DesignNotice({ id, blocker }: { id: string; blocker: DesignBlocker }) {
  const { t } = useTranslation();
  const engine = { engine: useEngines().activeTts?.display_name ?? '' };
  // Only these two blockers get a sentence about the engine and the setup link; what else arrives
  // here is told as loading. 'engine' doesn't get this far, because the composer shows the setup
  // for it instead.
  const unable = blocker === 'design' || blocker === 'cloning';
  const text = () => {
    if (!unable) return t('preferences.loading');
    return blocker === 'design'
      ? t('designWorkspace.engine_cannot_design', engine)
      : t('designWorkspace.engine_cannot_reuse_sample', engine);
  };
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-muted-foreground">
      <output id={id}>{text()}</output>
      {unable && <SetUpLink family="tts" />}
    </div>
  );
}
