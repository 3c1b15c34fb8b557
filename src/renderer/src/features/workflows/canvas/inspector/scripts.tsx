/*
 * Edits the texts of a start step, which are either typed into `step.text` or imported as
 * `scripts`. The text field shows only while there are no scripts; nothing here clears the typed
 * text, so it can show again once the last script is removed. An import reads the files one after
 * another, adds the readable ones in a single change and gives the rest back to `ImportedFiles`.
 */
import { Field, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { importScript, SCRIPT_ACCEPT } from '#page/lib/files/import-script.ts';
import { withoutEnding } from '#page/lib/files/without-ending.ts';
import { LIMITS, type WorkflowScript, type WorkflowStep } from '../../document/workflow.ts';
import { ImportedFiles } from './imported-files.tsx';
import type { StepSettingsProps } from './workflow-inputs.tsx';

const scriptsOf = ({ scripts = [] }: WorkflowStep) => scripts;

async function readScript(file: File): Promise<WorkflowScript> {
  const text = await importScript(file);
  // A long name is cut below, but a long text is refused, so no script loses its end unnoticed;
  // `add` turns the error into a left-out file.
  if (text.length > LIMITS.text) throw new Error('The script is too long');
  return { name: withoutEnding(file.name).slice(0, LIMITS.name), text };
}

/** The texts that a workflow begins with: typed, or imported in their place. */
export function Scripts({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  const scripts = scriptsOf(step);

  async function add(files: readonly File[], isShown: () => boolean) {
    const added: WorkflowScript[] = [];
    const leftOut: File[] = [];
    for (const file of files) {
      // `scripts` dates from the render that started the import, so `added` is counted with it.
      // With a limit of 5 and 4 present, the first readable file is taken and later ones are left
      // out unread; an unreadable file uses up no room.
      const hasRoom = scripts.length + added.length < LIMITS.inputs;
      const script = hasRoom ? await readScript(file).catch(() => undefined) : undefined;
      if (script) added.push(script);
      else leftOut.push(file);
    }
    // Rows can be removed while files are read, so the scripts are appended to the list as it is
    // by then.
    if (isShown() && added.length > 0) onChange((now) => ({ scripts: [...scriptsOf(now), ...added] }));
    return leftOut;
  }

  return (
    <>
      <Field>
        <FieldLabel>{t('workflowRun.scripts')}</FieldLabel>
        {scripts.length === 0 && (
          <FieldTextarea
            rows={9}
            maxLength={LIMITS.text}
            value={step.text}
            onValueChange={(text) => onChange({ text })}
          />
        )}
        <FieldHint>{t('workflowRun.scripts_hint')}</FieldHint>
      </Field>
      <ImportedFiles
        names={scripts.map(({ name }) => name)}
        accept={SCRIPT_ACCEPT}
        importLabel={t('workflowRun.import')}
        failure={t('workflowRun.invalid_scripts')}
        onRemove={(index) => onChange((now) => ({ scripts: scriptsOf(now).toSpliced(index, 1) }))}
        onImport={add}
      />
    </>
  );
}
