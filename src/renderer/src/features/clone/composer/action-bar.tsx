/*
 * Draws the composer in the dock: notices on top, then a row of tools with one main action, then
 * an offer about quality. Two values, blocked and needsSetup, decide which notice and which action
 * appear, and they are worked out together so that the two match. The main action is the demo, the
 * engine's setup or Generate, and just one of them is there at a time. The script's length is read
 * in a small component of its own.
 */
import { useId } from 'react';
import { useStore } from 'zustand';
import { EngineSetupButton, EngineSetupStatus } from '#page/components/models/engine-notice.tsx';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import type { EngineSetup } from '#page/components/models/use-engine-setup.ts';
import { cn } from '#page/lib/cn.ts';
import { useCloneDemo } from '#page/speech/generation/clone-readiness.ts';
import { useIsGenerating, useTakeControls } from '#page/speech/generation/generation-provider.tsx';
import { CloneDemoAction } from './clone-demo-action.tsx';
import { EmotionControls } from '#page/speech/composer/emotion-controls.tsx';
import { ComposerLanguage } from '#page/speech/composer/language.tsx';
import { ExpressionTip } from '#page/speech/composer/expression-tip.tsx';
import { GenerateAction } from '#page/speech/composer/generate-action.tsx';
import { PresetVoicePicker } from '#page/speech/composer/preset-voice-picker.tsx';
import { QualityControls } from '#page/speech/composer/quality-controls.tsx';
import { QualityOffer } from '#page/speech/composer/quality-offer.tsx';
import { CloneReadinessNotice } from '#page/speech/composer/readiness-notice.tsx';
import { TakeFailure } from '#page/speech/composer/take-failure.tsx';
import { VoiceControls } from '#page/speech/composer/voice-controls.tsx';

/** The composer: everything that shapes the next take, and the one button that makes it. */
export function ActionBar({ setup }: { setup: EngineSetup }) {
  const { cloneBlocker, generate } = useTakeControls();
  const isGenerating = useIsGenerating();
  const demo = useCloneDemo();
  // One id serves both notices, which is sound because needsSetup lets just one of them be drawn.
  // Generate receives it as the reason why it can't be pressed.
  const reasonId = useId();
  // A running take silences the blockers, so no notice about readiness appears while one is being
  // made.
  const blocked = !isGenerating && cloneBlocker !== null;
  // Traced for an idle composer with the blocker 'engine': without the demo this is true, and the
  // setup status and its button appear. With the demo it is false, and the readiness notice
  // appears beside the demo button. Another blocker leaves it false too, and Generate is drawn as
  // not ready, with the notice as its reason.
  const needsSetup = blocked && cloneBlocker === 'engine' && !demo;
  return (
    <section className="@container/composer grid grid-cols-[minmax(0,1fr)] gap-3">
      {needsSetup && <EngineSetupStatus setup={setup} id={reasonId} />}
      {blocked && !needsSetup && <CloneReadinessNotice id={reasonId} blocker={cloneBlocker} demo={demo} />}
      <TakeFailure />
      {!demo && !isGenerating && <ExpressionTip />}
      <div className="flex flex-wrap items-center gap-2 @min-[30rem]/composer:flex-nowrap">
        <Tools generating={isGenerating} />
        {/* The keys beside it go first, then what the tools say; what Generate says stays whole. */}
        <div className={cn('ms-auto', isGenerating ? 'min-w-0' : 'min-w-min shrink-99')}>
          {demo && <CloneDemoAction />}
          {needsSetup && <EngineSetupButton setup={setup} primary />}
          {!demo && !needsSetup && (
            <GenerateAction
              ready={cloneBlocker === null}
              reasonId={blocked ? reasonId : undefined}
              onGenerate={generate}
            />
          )}
        </div>
      </div>
      {!demo && !needsSetup && !isGenerating && <ScriptQualityOffer />}
    </section>
  );
}

function ScriptQualityOffer() {
  // Kept apart from ActionBar so that typing redraws this offer and not the whole composer.
  // Surrounding blanks don't count: "  Hi " has a length of 2.
  return <QualityOffer scriptLength={useStore(cloneSettingsStore, ({ text }) => text.trim().length)} />;
}

/** What is chosen here applies to the next take. */
function Tools({ generating }: { generating: boolean }) {
  // During a take the preset voice, quality and emotion are locked, while the language and voice
  // controls aren't told about it. The layout turns round as well: the tools keep their width then
  // and the action gives way, whereas at rest the tools may shrink.
  return (
    <div
      className={cn(
        'flex flex-wrap items-center',
        generating
          ? '@min-[30rem]/composer:shrink-0'
          : '@min-[30rem]/composer:min-w-0 @min-[30rem]/composer:flex-nowrap',
      )}
    >
      <ComposerLanguage />
      <PresetVoicePicker disabled={generating} />
      <span aria-hidden className="mx-1.5 h-5 w-px bg-border" />
      <QualityControls disabled={generating} />
      <VoiceControls script={cloneSettingsStore} />
      <EmotionControls disabled={generating} />
    </div>
  );
}
