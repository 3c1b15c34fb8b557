/*
 * Lets the user decide how calls disclose the AI voice, in one of two forms. Given a template, it
 * shows an editable field; otherwise it offers a ready sentence to put into the greeting. It keeps
 * no state: edits go out through onChange, and the parent passes the new text back.
 */
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

interface DisclosureProps {
  /** Said at the start of calls; undefined where only the greeting can say it. */
  words: string | undefined;
  greeting: string;
  /** Of a greeting, in characters. */
  longest: number;
  onChange: (part: { disclosure_template: string } | { greeting: string }) => void;
}

/** How people learn that they hear an AI. */
export function Disclosure({ words, greeting, longest, onChange }: DisclosureProps) {
  const { t } = useTranslation();
  const note = t('twilioIntegration.disclosureNote');
  // Compares with undefined, since an emptied template is still a template and must keep its
  // field.
  if (words !== undefined)
    return (
      <Field>
        <FieldLabel>{t('twilioIntegration.disclosureOutgoing')}</FieldLabel>
        <FieldTextarea rows={2} value={words} onValueChange={(text) => onChange({ disclosure_template: text })} />
        <FieldHint>
          {joinSentences([
            words.includes('{name}') && t('twilioIntegration.disclosureName'),
            t('twilioIntegration.disclosureIncoming'),
            note,
          ])}
        </FieldHint>
      </Field>
    );

  const sentence = t('twilioIntegration.disclosureDefault');
  // Looks for the exact sentence in the current language, so rewording it in the greeting makes
  // the button usable again.
  const added = greeting.includes(sentence);
  // The sentence comes first because the cut falls at the end: a greeting that gets too long loses
  // its own last words, not the disclosure.
  const add = () => onChange({ greeting: joinSentences([sentence, greeting.trim()]).slice(0, longest) });
  return (
    <div className="grid justify-items-start gap-1.5">
      <p className="font-medium">{t('twilioIntegration.disclosure')}</p>
      <blockquote className="border-s-2 ps-3">{sentence}</blockquote>
      <Button variant="outline" size="sm" disabled={added} onClick={add}>
        {t(added ? 'twilioIntegration.disclosureAdded' : 'twilioIntegration.disclosureAdd')}
      </Button>
      <p className="text-xs text-muted-foreground">{note}</p>
    </div>
  );
}
