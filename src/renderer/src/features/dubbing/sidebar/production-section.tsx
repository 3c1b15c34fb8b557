/*
 * Lets the user override how speech is produced for the whole dub: three sliders and a free text
 * for the style. Values are read from the dub session and each change is written back at once as a
 * patch with a single key, so there is no draft to save. While the dub is locked, all controls are
 * disabled.
 */
import { SlidersHorizontal } from 'lucide-react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { setDubProduction } from '#page/lib/dubbing/session-settings.ts';
import { LabelledSlider } from './labelled-slider.tsx';

/**
 * The usual value is only shown while the session has none; it isn't written until the slider
 * moves. The rest of each entry, min, max and step, is spread onto the slider. The keys must match
 * those of the set object below.
 */
const OVERRIDES = [
  { key: 'steps', label: 'clone.steps', min: 8, max: 64, step: 1, usual: 16 },
  { key: 'guidance', label: 'clone.cfg', min: 0, max: 4, step: 0.1, usual: 2 },
  { key: 'speed', label: 'clone.speed', min: 0.5, max: 2, step: 0.05, usual: 1 },
] as const;

/**
 * Names all four fields, since a patch that leaves one out wouldn't mention it to the reset.
 */
const UNSET = { steps: undefined, guidance: undefined, speed: undefined, instruct: undefined };

/** How the engine speaks all lines that say nothing else. */
export function ProductionSection() {
  const { t } = useTranslation();
  const locked = useDubLocked();
  const steps = useDub((session) => session.steps);
  const guidance = useDub((session) => session.guidance);
  const speed = useDub((session) => session.speed);
  const instruct = useDub((session) => session.instruct);
  // Looked up with ?? and not ||, because 0 is a valid guidance: it must show as 0 and not as the
  // usual 2.
  const set = { steps, guidance, speed };
  return (
    <DisclosureSection icon={<SlidersHorizontal aria-hidden />} title={t('clone.production_overrides')}>
      <div className="grid gap-3">
        {OVERRIDES.map(({ key, label, usual, ...range }) => (
          <LabelledSlider
            key={key}
            label={t(label)}
            value={set[key] ?? usual}
            disabled={locked}
            onChange={(value) => setDubProduction({ [key]: value })}
            {...range}
          />
        ))}
        <Field>
          <FieldLabel>{t('dub.style')}</FieldLabel>
          <Input
            dir="auto"
            placeholder={t('dub.style_placeholder')}
            disabled={locked}
            value={instruct ?? ''}
            onValueChange={(text) => setDubProduction({ instruct: text })}
          />
        </Field>
        <Button variant="outline" size="sm" className="w-fit" disabled={locked} onClick={() => setDubProduction(UNSET)}>
          {t('dub.reset')}
        </Button>
      </div>
    </DisclosureSection>
  );
}
