/*
 * Joins the session, the form and the saving into one foldable section. Each render works out the
 * choice anew from the session fields, and the form, the warnings for each spoken language and the
 * save button all go by that same choice. A running save locks them all, and a failed one leaves
 * its message below the button until it is dismissed.
 */
import { Download } from 'lucide-react';
import { useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { dubExportRequest } from '#page/lib/dubbing/export-request.ts';
import { saveDubExport, syncDubTranscript } from '#page/lib/dubbing/steps/export.ts';
import { useDubFields, useDubHasLines } from '#page/lib/dubbing/use-dub-fields.ts';
import { useLastingSave } from '#page/lib/files/lasting-save.ts';
import { ChangedLines } from './changed-lines.tsx';
import { exportChoice, type ExportChoice } from './export-choice.ts';
import { ExportForm } from './export-form.tsx';
import { EXPORT_BUTTON, EXPORT_SECTION } from './show-export.ts';

/**
 * The request is put together before anything is awaited, so changes made during the sync don't
 * alter it. When the lines' words go into the file, the transcript must be synced first, or the
 * export could be made from older words. If the sync fails, saveDubExport isn't reached and the
 * failure goes to the caller.
 */
async function saveChoice(choice: ExportChoice): Promise<void> {
  const { jobId } = dubSession.getState();
  const request = dubExportRequest({ ...choice, jobId, tracks: choice.selected });
  if (choice.saysLines) await syncDubTranscript(choice.track);
  await saveDubExport(request);
}

/** Turns the dub into files. Give it a key for each source, or it stays unfolded for the next one. */
export function DubExportPanel({ disabled }: { disabled: boolean }) {
  const { t } = useTranslation();
  const session = useDubFields(
    'jobId',
    'inputType',
    'target',
    'tracks',
    'generatedTiming',
    'timingByLang',
    'exportOptions',
  );
  const hasLines = useDubHasLines();
  const { busy: saving, failure, place, save, dismiss } = useLastingSave(session.jobId ?? '');
  // Only the first render counts: the section starts unfolded if a save is running or has failed
  // by then. Later saves don't change this value.
  const [unfolded] = useState(saving || failure !== null);
  const choice = exportChoice(session, hasLines);
  const locked = disabled || saving;
  return (
    <DisclosureSection
      id={EXPORT_SECTION}
      open={unfolded}
      icon={<Download aria-hidden />}
      title={t('exportModal.export_options')}
      meta={
        <span aria-hidden className="in-open:hidden">
          {choice.format.toUpperCase()}
        </span>
      }
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
        <ExportForm choice={choice} isFilm={session.inputType === 'video'} hasLines={hasLines} disabled={locked} />
        {choice.spoken.map((code) => (
          <ChangedLines key={code} code={code} disabled={locked} />
        ))}
        <div ref={place} className="grid scroll-mb-4 grid-cols-[minmax(0,1fr)] gap-4">
          <Button
            id={EXPORT_BUTTON}
            variant="outline"
            className="scroll-mb-4"
            disabled={!choice.ready || locked}
            aria-busy={saving}
            onClick={() => void save(() => saveChoice(choice))}
          >
            {saving ? <Spinner /> : <Download aria-hidden />}
            {saving ? t('common.saving') : t('exportModal.export')}
          </Button>
          {failure && <PipelineFailure fallback={failure} onDismiss={dismiss} />}
        </div>
      </div>
    </DisclosureSection>
  );
}
