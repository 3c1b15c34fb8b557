/*
 * Closes the setup with a short text and an optional section holding the dictation parts. The
 * parts come from a fixed list, so their index is a stable key.
 */
import { Disclosure } from '#page/components/disclosure.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { dictationParts } from './setup-steps.ts';

interface StudioStepProps {
  /**
   * Owned by the wizard, because the toggle beside the step's title opens and closes the same
   * section.
   */
  dictationOpen: boolean;
  onDictationOpenChange: (open: boolean) => void;
}

export function StudioStep({ dictationOpen, onDictationOpenChange }: StudioStepProps) {
  const { t } = useTranslation();
  return (
    <>
      <p>{t('setup.ready_desc')}</p>
      <Disclosure
        label={`${t('demo.dictation_title')} · ${t('firstrun.chip_optional')}`}
        open={dictationOpen}
        onOpenChange={onDictationOpenChange}
        className="grid grid-cols-[minmax(0,1fr)] gap-6 pt-3"
      >
        {dictationParts.map((Part, row) => (
          <Part key={row} />
        ))}
      </Disclosure>
    </>
  );
}
