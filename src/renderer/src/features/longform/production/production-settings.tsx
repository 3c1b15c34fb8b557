/*
 * Edits the overrides for the whole text: the engine's knobs, the joins, the seed and the emotion.
 * They belong to the owner; each control hands back a copy with one field changed, and the reset
 * button hands back a copy of the defaults. The emotion controls stay locked until the active
 * engine is known to support them, which is asked once the panel is open. Local state is limited
 * to whether the panel is open and the seed as it was typed.
 */
import { useQuery } from '@tanstack/react-query';
import { SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { SwitchRow } from '#page/components/ui/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { DEFAULT_OVERRIDES } from '#page/lib/longform/draft.ts';
import { SliderField } from '#page/speech/composer/slider-field.tsx';
import { UnheardEmotion } from '#page/speech/composer/unheard-emotion.tsx';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import { PanelGroup } from '../shared/panel-group.tsx';
import { JoinControls, type OverridesProps } from './join-controls.tsx';

/** `shown` stands while nothing is chosen: the engine's own value, which isn't sent. */
const knobs = [
  { field: 'numStep', label: 'clone.steps', min: 8, max: 64, step: 1, shown: 32 },
  { field: 'guidanceScale', label: 'clone.cfg', min: 0, max: 4, step: 0.1, shown: 2 },
  { field: 'posTemp', label: 'clone.pos_temp', min: 0, max: 10, step: 0.5, shown: 5 },
  { field: 'classTemp', label: 'clone.class_temp', min: 0, max: 2, step: 0.1, shown: 0 },
] as const;

/** Whether the speaking engine can be told a feeling; not while that isn't known. */
function useEmotionSupport(asked: boolean): boolean {
  // While `asked` is false the query doesn't fetch by itself, so a panel that stays closed costs
  // no request. Data already cached under this key is returned all the same.
  const { data } = useQuery({
    queryKey: queryKeys.longformTtsCapabilities,
    // Handing on the signal lets the query abort the request when its result is no longer wanted.
    queryFn: ({ signal }) => apiJson(engineRoutes.speakers, { signal }),
    enabled: asked,
  });
  // The comparison with true makes one answer of several cases: no data yet, an active engine that
  // isn't in the list and an engine that doesn't state its support all count as no.
  return data?.backends?.find(({ id }) => id === data.active)?.supports_emotion === true;
}

/**
 * '42' gives 42, while '1.5' and numbers too large to be exact give null. The check for blank text
 * is needed because Number('') is 0, which would turn an emptied field into the seed 0.
 */
const seedOf = (text: string): number | null =>
  text.trim() && Number.isSafeInteger(Number(text)) ? Number(text) : null;

/** How the engine reads the whole text, and how its pieces are joined. */
export function ProductionSettings(props: OverridesProps) {
  const { value, disabled, onChange } = props;
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const emotional = useEmotionSupport(open);
  // Locks the emotion text and its strength only; the other controls follow `disabled` alone. The
  // text stays in the overrides while it is locked.
  const unfeeling = disabled || !emotional;
  return (
    <PanelGroup title={t('audiobook.expressive')} icon={<SlidersHorizontal />} onToggle={setOpen}>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
        {knobs.map(({ field, label, shown, ...range }) => (
          <SliderField
            key={field}
            label={t(label)}
            value={value[field] ?? shown}
            disabled={disabled}
            onChange={(chosen) => onChange({ ...value, [field]: chosen })}
            {...range}
          />
        ))}
        <SwitchRow
          label={t('clone.postprocess')}
          checked={value.postprocess ?? true}
          disabled={disabled}
          onChange={(postprocess) => onChange({ ...value, postprocess })}
        />
        <SwitchRow
          label={t('audiobook.vary_repeats')}
          help={t('audiobook.vary_repeats_help')}
          checked={value.varyRepeats}
          disabled={disabled}
          onChange={(varyRepeats) => onChange({ ...value, varyRepeats })}
        />
        <JoinControls {...props} />
        <Field>
          <FieldLabel>{t('audiobook.seed')}</FieldLabel>
          <SeedInput {...props} />
        </Field>
        <Field disabled={unfeeling}>
          <FieldLabel>{t('audiobook.emotion_text')}</FieldLabel>
          <Input
            dir="auto"
            className="text-page-start"
            value={value.emoText}
            placeholder={t('audiobook.emotion_text_ph')}
            disabled={unfeeling}
            onValueChange={(emoText) => onChange({ ...value, emoText })}
          />
          {!unfeeling && <UnheardEmotion text={value.emoText} />}
          <FieldHint>{t('audiobook.emotion_help')}</FieldHint>
        </Field>
        <SliderField
          label={t('audiobook.emotion_alpha')}
          value={value.emoAlpha ?? 1}
          min={0}
          max={1}
          step={0.05}
          disabled={unfeeling}
          onChange={(emoAlpha) => onChange({ ...value, emoAlpha })}
        />
        <Button
          variant="outline"
          size="sm"
          className="justify-self-start"
          disabled={disabled}
          onClick={() => onChange({ ...DEFAULT_OVERRIDES })}
        >
          {t('audiobook.reset')}
        </Button>
      </div>
    </PanelGroup>
  );
}

/** Keeps what is typed until it is a number that counts, such as a minus alone. */
function SeedInput({ value, disabled, onChange }: OverridesProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  // The typed text stands as long as it means the same seed as the overrides hold. '007' stays
  // beside the seed 7, and '1.5' stays beside null, as it counts as no seed. When the seed changes
  // from outside, such as a reset from 7 to null, the two differ and the field shows the
  // overrides' own value, here nothing.
  const text = seedOf(typed) === value.seed ? typed : String(value.seed ?? '');
  return (
    <Input
      type="number"
      step={1}
      value={text}
      placeholder={t('audiobook.seed_ph')}
      disabled={disabled}
      onValueChange={(next) => {
        setTyped(next);
        // Both are set from the same text, so they agree on the next draw and the typing isn't
        // overwritten. Text that is no seed clears the old seed instead of leaving it in force.
        onChange({ ...value, seed: seedOf(next) });
      }}
    />
  );
}
