/*
 * Draws the button and the panel that shape how the next take is spoken. What the engine in use
 * can express decides what the panel holds: a free direction, an emotion with degrees, or a note
 * with a link to the models page. The choices are read from and written to the shared clone
 * settings, so the components here keep no state of their own. Opening the panel also marks the
 * expression tip as seen.
 */
import { AudioLines, HeartPulse } from 'lucide-react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Popover, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { resetEmotion, setCloneSetting, useCloneSetting, useCloneSettings } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { engineShortName, expressionCaps } from '../generation/expression-caps.ts';
import { useUnfeelingNote } from '../generation/use-unfeeling-note.ts';
import { ChangedDot } from './changed-dot.tsx';
import { ComposerPopover } from './composer-popover.tsx';
import { markExpressionTipSeen } from './expression-tip.tsx';
import { SliderField } from './slider-field.tsx';
import { UnheardEmotion } from './unheard-emotion.tsx';

/** In the order in which the engine takes them. */
export const EMOTIONS = ['happy', 'angry', 'sad', 'afraid', 'disgusted', 'melancholic', 'surprised', 'calm'] as const;

/**
 * Translation keys for the mode buttons. Their order on screen comes from MODE_NAMES, so a new
 * mode has to be added to both.
 */
const MODES = { none: 'cloneEmotion.off', text: 'cloneEmotion.text', vector: 'cloneEmotion.vector' } as const;
const MODE_NAMES = ['none', 'text', 'vector'] as const;
/**
 * Limit in characters for both text fields, the direction and the description of an emotion.
 */
const LONGEST = 500;
const MODELS_PAGE = '/settings/models/tts';

/** How the next take is delivered, as far as the engine can be told. */
export function EmotionControls({ disabled = false }: { disabled?: boolean }) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  const { emotion, tags } = expressionCaps(activeTts);
  const mode = useCloneSetting('emotionMode');
  // A direction of nothing but spaces counts as none, so it doesn't bring up the dot.
  const directed = useCloneSetting('direction').trim() !== '';
  // A setting counts only while the engine can take it. A direction written earlier shows no dot
  // once the engine is a graded one with its mode at 'none', though the text is still in the
  // settings.
  const active = (emotion === 'graded' && mode !== 'none') || (emotion === 'direction' && directed);
  const engine = engineShortName(activeTts) || t('engineSidebar.tts');
  const unfeelingNote = useUnfeelingNote();
  const title = t('cloneEmotion.title');
  // Picks the reset that fits the kind of control. For 'none' it is undefined, and ComposerPopover
  // then leaves the reset button out.
  const reset = { graded: resetEmotion, direction: () => setCloneSetting('direction', ''), none: undefined }[emotion];
  return (
    <Popover onOpenChange={(open) => open && markExpressionTipSeen()}>
      <PopoverTrigger
        render={
          <Button variant="ghost" size="lg" aria-label={title} title={title} className="relative min-w-9 shrink" />
        }
      >
        <HeartPulse aria-hidden />
        <span className="hidden truncate @min-[40rem]/composer:block">{title}</span>
        {active && <ChangedDot />}
      </PopoverTrigger>
      <ComposerPopover
        title={title}
        onReset={reset}
        resetLabel={t('audiobook.reset')}
        resetDisabled={disabled}
        className="max-h-[min(35rem,var(--available-height))]"
      >
        {emotion === 'direction' && <Direction engine={engine} disabled={disabled} />}
        {emotion === 'none' && (
          <>
            <p className="text-muted-foreground">{unfeelingNote(engine)}</p>
            <ModelsLink />
          </>
        )}
        {emotion !== 'graded' && tags[0] && (
          <p className="text-muted-foreground">{t('expression.tags_hint', { example: tags[0] })}</p>
        )}
        {emotion === 'graded' && <GradedEmotion disabled={disabled} />}
        <ExternalLink href={guideUrl('expression')} variant="link">
          {t('expression.guide')}
        </ExternalLink>
      </ComposerPopover>
    </Popover>
  );
}

/** To engines that can be told. */
function ModelsLink() {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // The hooks above run on each render; only then may the link be left out, where the app has no
  // such page.
  if (!hasPage(MODELS_PAGE)) return null;
  return (
    <Button variant="outline" size="sm" className="justify-self-start" render={<PageLink to={MODELS_PAGE} />}>
      <AudioLines aria-hidden />
      {`${t('engineSidebar.tts')} · ${t('modelSettings.models')}`}
    </Button>
  );
}

/**
 * Edits the one free text that tells the engine how to speak. It is stored as typed, spaces
 * included; the trimming in EmotionControls serves only to decide about the dot. The engine's name
 * is handed down to fill in the hint.
 */
function Direction({ engine, disabled }: { engine: string; disabled: boolean }) {
  const { t } = useTranslation();
  const direction = useCloneSetting('direction');
  return (
    <Field>
      <FieldLabel>{t('expression.direction_label')}</FieldLabel>
      <FieldTextarea
        value={direction}
        placeholder={t('expression.direction_ph')}
        disabled={disabled}
        maxLength={LONGEST}
        onValueChange={(text) => setCloneSetting('direction', text)}
      />
      <FieldHint>{t('expression.direction_help', { engine })}</FieldHint>
    </Field>
  );
}

/** By a description with a strength, or mixed from eight emotions. */
function GradedEmotion({ disabled }: { disabled: boolean }) {
  const { t } = useTranslation();
  // A mode button changes emotionMode alone, so the text, its strength and the mix are kept while
  // another mode is shown. The mix goes by position in EMOTIONS: the slider for 'sad' reads and
  // writes index 2. Moving it to 0.4 calls with(2, 0.4), which makes a new array and leaves the
  // stored one untouched. As with() throws for an index outside the array, the vector needs an
  // entry for each emotion. The strength of a text ends at 0.6, while each emotion of the mix goes
  // up to 1.
  const { emotionMode, emotionText, emotionAlpha, emotionVector } = useCloneSettings();
  return (
    <>
      <div className="flex gap-0.5">
        {MODE_NAMES.map((mode) => (
          <Button
            key={mode}
            size="sm"
            variant={mode === emotionMode ? 'secondary' : 'ghost'}
            aria-pressed={mode === emotionMode}
            disabled={disabled}
            onClick={() => setCloneSetting('emotionMode', mode)}
          >
            {t(MODES[mode])}
          </Button>
        ))}
      </div>
      {emotionMode === 'text' && (
        <>
          <Field>
            <FieldLabel>{t('audiobook.emotion_text')}</FieldLabel>
            <FieldTextarea
              value={emotionText}
              placeholder={t('audiobook.emotion_text_ph')}
              disabled={disabled}
              maxLength={LONGEST}
              onValueChange={(text) => setCloneSetting('emotionText', text)}
            />
            <UnheardEmotion text={emotionText} />
          </Field>
          <SliderField
            label={t('audiobook.emotion_alpha')}
            value={emotionAlpha}
            min={0}
            max={0.6}
            step={0.05}
            disabled={disabled}
            onChange={(strength) => setCloneSetting('emotionAlpha', strength)}
          />
        </>
      )}
      {emotionMode === 'vector' && (
        <>
          <p className="text-xs text-muted-foreground">{t('audiobook.emotion_help')}</p>
          <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
            {EMOTIONS.map((emotion, at) => (
              <SliderField
                key={emotion}
                label={t(`cloneEmotion.${emotion}`)}
                value={emotionVector[at] ?? 0}
                min={0}
                max={1}
                step={0.05}
                disabled={disabled}
                onChange={(degree) => setCloneSetting('emotionVector', emotionVector.with(at, degree))}
              />
            ))}
          </div>
        </>
      )}
    </>
  );
}
