/*
 * Takes the telephone number, with one line below it for either a problem or a hint. The value and
 * `visited` are held by the parent, while this component decides when a problem is worth showing.
 * For a valid number the hint names the country, if one is found.
 */
import { Field, FieldError, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { phoneCountry, phoneProblem } from '#page/lib/calls/phone.ts';

const PROBLEMS = {
  empty: 'calls.number_required',
  missing_plus: 'calls.number_missing_plus',
  invalid: 'calls.number_invalid',
} as const;
/** What is shorter may still become a number with a plus. */
const WORTH_TELLING = 3;

interface NumberFieldProps {
  value: string;
  /** Somebody has been there: what is wrong is told. */
  visited: boolean;
  onVisited: () => void;
  onChange: (value: string) => void;
}

export function NumberField({ value, visited, onVisited, onChange }: NumberFieldProps) {
  const { t, i18n } = useTranslation();
  const problem = phoneProblem(value);
  // Until the field is visited, three characters such as `555` bring no complaint; a fourth does
  // if the number is still wrong. While `visited` is set, even an empty field is reported.
  const told = visited || (problem !== 'empty' && value.length > WORTH_TELLING) ? problem : undefined;
  const country = problem ? undefined : phoneCountry(value, i18n.language);
  return (
    <Field invalid={told !== undefined}>
      <FieldLabel>{t('calls.number_label')}</FieldLabel>
      <Input
        type="tel"
        dir="ltr"
        autoComplete="tel"
        spellCheck={false}
        placeholder="+1 555 010 0199"
        className="h-9 text-page-start text-base"
        value={value}
        onValueChange={onChange}
        onBlur={onVisited}
      />
      <div aria-live="polite">
        {told ? (
          <FieldError match>{t(PROBLEMS[told])}</FieldError>
        ) : (
          <FieldHint>{country ? t('calls.number_country', { country }) : t('calls.number_hint')}</FieldHint>
        )}
      </div>
    </Field>
  );
}
