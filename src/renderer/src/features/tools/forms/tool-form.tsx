/*
 * Runs one of three question tools: it collects the entries, sends them to the route that belongs
 * to the tool, and shows the answer or the failure below the form. Typed entries go through
 * `submit` and `ask`, while a chosen or dropped file skips both and goes through `askOfFile`. Both
 * ways meet in `show`, which hands the request to the shared request hook. Any change to the
 * entries removes the answer on the page, so that an answer does not stand beside entries it was
 * not made from.
 */
import { AlignLeft } from 'lucide-react';
import { useId, useState, type SubmitEvent } from 'react';
import { firstReason } from '#page/components/disabled-reason.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { ScriptField } from '#page/components/script-field.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { LANG_CODES } from '#page/lib/languages/language-codes.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import * as toolRoutes from '#shared/wire/routes/tools.ts';
import { RunButton } from '../run-button.tsx';
import { ToolFoot, ToolFrame } from '../tool-frame.tsx';
import { FileSubject } from './file-subject.tsx';
import { ToolAnswer, type Answer } from './tool-answer.tsx';
import type { Tool } from './tools.ts';

/**
 * The picker works with labels alone; `ask` looks up the code that belongs to the label when the
 * request is made.
 */
const LANGUAGES = LANG_CODES.map(({ label }) => label);

/**
 * One shape serves all three tools. `text` is the path for probe and the words for the other two,
 * and only rate-fit reads the slot and the language.
 */
interface Entries {
  text: string;
  /** Seconds as typed. */
  slot: string;
  /**
   * The label as the picker shows it, such as 'English', and not its code.
   */
  language: string;
}

/**
 * Number('') is 0, so an empty field fails the second test, as do '0' and '-2'. 'abc' becomes NaN
 * and 'Infinity' is not finite, so the first test stops them; '1.5' passes both.
 */
const isSlot = (typed: string) => Number.isFinite(Number(typed)) && Number(typed) > 0;

/**
 * Picks the route by tool id and tags the result with that id, which is how ToolAnswer later knows
 * its shape. A tool that is neither probe nor direction falls through to the fit request, so a new
 * tool needs its own branch above that.
 */
async function ask(id: Tool['id'], { text, slot, language }: Entries, signal: AbortSignal): Promise<Answer> {
  if (id === 'probe') {
    // The path loses the space around it, while the other tools send their text just as it was
    // typed.
    const json = { path: text.trim() };
    return { of: id, found: await apiJson(toolRoutes.probe, { json, signal }) };
  }
  if (id === 'direction') return { of: id, found: await apiJson(toolRoutes.direction, { json: { text }, signal }) };
  // A label that is not in the list gives undefined here and does not throw.
  const target = LANG_CODES.find(({ label }) => label === language)?.code;
  const found = await apiJson(toolRoutes.fit, {
    json: { text, slot_seconds: Number(slot), target_lang: target },
    signal,
  });
  return { of: id, found };
}

/**
 * The file travels as form data and not as JSON. The result has the same shape as that of a typed
 * path, so it takes the same tag and is shown alike.
 */
async function askOfFile(media: File, signal: AbortSignal): Promise<Answer> {
  return { of: 'probe', found: await apiJson(toolRoutes.probeUpload, { form: { media }, signal }) };
}

/** Asks the backend one thing, and shows what it says. */
export function ToolForm({ tool }: { tool: Tool }) {
  const { t } = useTranslation();
  // The slot and the language start with usable values, so rate-fit can run as soon as there is a
  // text.
  const [entries, setEntries] = useState<Entries>({ text: '', slot: '2', language: 'English' });
  const [answer, setAnswer] = useState<Answer | null>(null);
  const { run, busy, failure, dismiss } = useOneRequest();
  // The missing text stands before the slot in this list. With an empty text and a slot of '0'
  // both conditions hold, and the order decides between them. The slot matters to rate-fit alone.
  const blocked = firstReason([
    [!entries.text.trim(), t(`disabledReason.${tool.id === 'probe' ? 'path_required' : 'text_required'}`)],
    [tool.id === 'rate-fit' && !isSlot(entries.slot), t('disabledReason.slot_required')],
  ]);

  // Takes only the fields that change and merges them into the entries of this render. Two fields
  // that change in the same event therefore belong in one call, or the second call would undo the
  // first.
  const change = (change: Partial<Entries>) => {
    setEntries({ ...entries, ...change });
    setAnswer(null);
  };
  // The old answer goes before the request starts. The new one is not set here but returned as a
  // function, which leaves it to the request hook when to apply it.
  function show(asked: (signal: AbortSignal) => Promise<Answer>) {
    setAnswer(null);
    run(async (signal) => {
      const found = await asked(signal);
      return () => setAnswer(found);
    });
  }
  // Without preventDefault the browser would submit the form itself and load a page. The state is
  // checked again here, so the rule does not hang on the button alone.
  function submit(event: SubmitEvent) {
    event.preventDefault();
    if (!busy && !blocked) show((signal) => ask(tool.id, entries, signal));
  }
  return (
    <ToolFrame title={t(tool.label)} description={t(tool.description)}>
      <form className="grid grid-cols-[minmax(0,1fr)] gap-6" onSubmit={submit}>
        {tool.id === 'probe' ? (
          <FileSubject
            path={entries.text}
            disabled={busy}
            onPath={(text) => change({ text })}
            onFile={(file) => {
              // The path is emptied so that the coming answer is not taken for one about the typed
              // file. The empty path blocks `submit`, but `show` is called directly and does not
              // ask for it.
              change({ text: '' });
              show((signal) => askOfFile(file, signal));
            }}
          />
        ) : (
          <Subject tool={tool} value={entries.text} disabled={busy} onChange={(text) => change({ text })} />
        )}
        {tool.id === 'rate-fit' && <Slot entries={entries} disabled={busy} onChange={change} />}
        <ToolFoot>
          {tool.id === 'probe' && (
            <Button
              variant="ghost"
              className="me-auto flush-start text-muted-foreground hover:text-foreground"
              render={<PageLink to="/settings/media" />}
            >
              {t('settings.audio_tools')}
            </Button>
          )}
          <RunButton
            label={t(tool.action)}
            busy={busy}
            busyLabel={t('common.loading')}
            disabled={blocked !== null}
            reason={blocked}
          />
        </ToolFoot>
      </form>
      {failure !== null && <PipelineFailure fallback={failure} onDismiss={dismiss} />}
      {answer && <ToolAnswer answer={answer} />}
    </ToolFrame>
  );
}

interface SubjectProps {
  tool: Tool;
  value: string;
  disabled: boolean;
  onChange: (text: string) => void;
}

/** What the question is about. */
function Subject({ tool, value, disabled, onChange }: SubjectProps) {
  const { t } = useTranslation();
  // Ties the heading to the text field by aria-labelledby, and useId keeps the id unique on the
  // page.
  const label = useId();
  if (tool.id === 'rate-fit')
    return (
      <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
        <SectionLabel id={label}>
          <AlignLeft aria-hidden className="turns" />
          {t('tools.translated_line')}
        </SectionLabel>
        <ScriptField
          aria-labelledby={label}
          placeholder={t('tools.placeholder_rate_fit')}
          value={value}
          disabled={disabled}
          onChange={({ currentTarget }) => onChange(currentTarget.value)}
        />
      </div>
    );
  // Only direction gets this far, because ToolForm gives probe a FileSubject instead.
  return (
    <Field>
      <FieldLabel>{t('tools.direction')}</FieldLabel>
      <FieldTextarea
        dir="auto"
        rows={3}
        placeholder={t('tools.placeholder_direction')}
        value={value}
        disabled={disabled}
        onValueChange={onChange}
      />
    </Field>
  );
}

interface SlotProps {
  entries: Entries;
  disabled: boolean;
  /**
   * Each control sends just its own key, and `change` in ToolForm keeps the others.
   */
  onChange: (change: Partial<Entries>) => void;
}

/** How long the line may take, and in which language it is. */
function Slot({ entries: { slot, language }, disabled, onChange }: SlotProps) {
  const { t } = useTranslation();
  // The caption above the picker is hidden from screen readers because the picker carries the same
  // words as its ariaLabel.
  return (
    <div className="flex flex-wrap gap-4">
      <Field className="w-36">
        <FieldLabel>{t('tools.slot_seconds')}</FieldLabel>
        <Input
          type="number"
          min={0.1}
          step={0.1}
          value={slot}
          disabled={disabled}
          onValueChange={(typed) => onChange({ slot: typed })}
        />
      </Field>
      <div className="grid content-start gap-1.5">
        <span aria-hidden className="font-medium">
          {t('tools.target_language')}
        </span>
        <LanguagePicker
          ariaLabel={t('tools.target_language')}
          options={LANGUAGES}
          value={language}
          disabled={disabled}
          onValueChange={(name) => onChange({ language: name })}
        />
      </div>
    </div>
  );
}
