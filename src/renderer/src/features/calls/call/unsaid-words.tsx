import { CopyButton } from '#page/components/copy-button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';

/** What was being typed when the call ended: the person may want to send it in another way. */
export function UnsaidWords({ callId }: { callId: string }) {
  const { t } = useTranslation();
  const { text } = useDraft('words-on-call', callId).texts;
  if (!text.trim()) return null;
  return (
    <section aria-label={t('calls.unsaid')} className="flex items-start gap-4 border-t pt-4">
      <div className="grid min-w-0 flex-1 gap-1">
        <h3 className="font-medium text-muted-foreground">{t('calls.unsaid')}</h3>
        <p dir="auto" className="text-page-start text-base wrap-anywhere">
          {text}
        </p>
      </div>
      <CopyButton variant="outline" text={text} />
    </section>
  );
}
