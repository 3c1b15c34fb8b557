/*
 * Takes the task of a call as free text, with example buttons below to start from. The text
 * belongs to the caller: typing and pressing an example both go out through the same onChange.
 */
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/**
 * Pairs of translation keys, first the button's label, then the brief it fills in. The label's key
 * is also the React key, so it must be unique.
 */
const EXAMPLES = [
  ['calls.example_restaurant', 'calls.example_restaurant_brief'],
  ['calls.example_reschedule', 'calls.example_reschedule_brief'],
  ['calls.example_hours', 'calls.example_hours_brief'],
] as const;

interface BriefFieldProps {
  value: string;
  /**
   * Gets the whole new text. An example replaces what was typed rather than adding to it.
   */
  onChange: (value: string) => void;
}

/** The task, in the person's own words. */
export function BriefField({ value, onChange }: BriefFieldProps) {
  const { t } = useTranslation();
  return (
    <div className="grid gap-1.5">
      <Field>
        <FieldLabel>{t('calls.brief_label')}</FieldLabel>
        <FieldTextarea
          rows={4}
          className="min-h-24 text-base"
          placeholder={t('calls.brief_placeholder')}
          value={value}
          onValueChange={onChange}
        />
      </Field>
      <div role="group" aria-label={t('calls.examples')} className="flex flex-wrap gap-1">
        {EXAMPLES.map(([name, brief]) => (
          <Button
            key={name}
            variant="outline"
            size="xs"
            className="rounded-full text-muted-foreground hover:text-foreground"
            onClick={() => onChange(t(brief))}
          >
            {t(name)}
          </Button>
        ))}
      </div>
    </div>
  );
}
