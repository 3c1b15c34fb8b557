/*
 * Draws the number of lines, the live preview switch, the tools for the whole transcript and, from
 * two target languages on, a picker for the one being edited. The toolbar reads the line facts and
 * the lock once and hands them to its parts, which subscribe on their own to whatever else they
 * show. A click starts a command or changes a shared store, and the buttons then follow from what
 * the stores hold.
 */
import {
  BookA,
  CheckCheck,
  ClipboardPaste,
  Ellipsis,
  Headphones,
  ListChecks,
  Redo2,
  RotateCcw,
  Undo2,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { cn } from '#page/lib/cn.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { useDubEditHistory } from '#page/lib/dubbing/edit-history.ts';
import { keepDubSourceText, restoreDubSegments, skipFailedDubTranslations } from '#page/lib/dubbing/line-edits.ts';
import { switchEditingLanguage } from '#page/lib/dubbing/session-settings.ts';
import { translateDub } from '#page/lib/dubbing/steps/translate.ts';
import { shownRuns, translationActivity } from '#page/lib/dubbing/translation-activity.ts';
import { useGlossary } from '../glossary/glossary-terms.ts';
import { cleanUpLines, mirrorDelivery } from './in-place-commands.ts';
import { useLineFacts, type LineFacts } from '../view/line-facts.ts';
import { verifyDub } from './verify.ts';
import { livePreview } from '../live-preview/live-preview.ts';
import { redoEdit, undoEdit } from '../lines/line-commands.ts';
import { dubView, setClip, togglePanel, useDubView } from '../view/dub-view.ts';
import type { Translator } from './work/translator.ts';

/**
 * Children are left out because the tool builds its own from icon and label.
 */
type ToolProps = Omit<ButtonProps, 'children'> & {
  icon: ReactNode;
  label: string;
  /** From which width of the lines on the label stands beside the icon. */
  labelled?: 'always' | 'wide' | 'widest';
};

/**
 * The widths are those of the container named lines, not of the window. In a container of 70rem,
 * for example, a "wide" label shows while a "widest" one is hidden. Hidden labels stay readable to
 * screen readers, so an icon by itself still has a name.
 */
const LABELS = {
  always: '',
  wide: '@max-[60rem]/lines:sr-only',
  widest: '@max-[80rem]/lines:sr-only',
};

/**
 * The order of the props matters: the title comes before the spread, so a caller can replace it
 * with a longer explanation, as the verify button does. The class name is taken out beforehand and
 * merged, since it would otherwise overwrite the colours set here.
 */
const Tool = ({ icon, label, labelled = 'wide', className, ...props }: ToolProps) => (
  <Button
    variant="ghost"
    size="sm"
    title={label}
    className={cn('text-muted-foreground hover:text-foreground aria-pressed:text-foreground', className)}
    {...props}
  >
    {icon}
    <span className={LABELS[labelled]}>{label}</span>
  </Button>
);

/** What can be done with all lines. */
export function Toolbar({ translator }: { translator: Translator }) {
  const { t } = useTranslation();
  // The code may be undefined. Pasting and the glossary are then disabled, and the entries for
  // failed translations don't appear.
  const { code, targets, engine, ready } = translator;
  const facts = useLineFacts(code);
  const locked = useDubLocked();
  // A check needs a finished dub with at least one spoken track; otherwise the button is absent
  // rather than disabled.
  const verifiable = useDub(({ phase, tracks }) => phase === 'done' && tracks.length > 0);
  // Kept in the shared view state, where the running check sets and clears it, so the spinner
  // lasts as long as the check does.
  const verifying = useDubView((view) => view.verifying);
  // Zero lines must not count as all of them, hence the first test: 0 of 0 would otherwise show
  // the button as pressed.
  const allChecked = useDubView(({ checked }) => checked.size > 0 && checked.size === facts.count);
  const panel = useDubView((view) => view.panel);
  // A depth of zero means there is no step to take in that direction, and the matching button is
  // disabled.
  const { undoDepth, redoDepth } = useDubEditHistory();

  const checkAll = () => {
    // Works as a switch: with 5 of 12 lines ticked a click ticks all 12, and the next one leaves
    // none. The ids come from the session at the time of the click.
    const ids = allChecked ? [] : dubSession.getState().segments.map(({ id }) => id);
    dubView.setState({ checked: new Set(ids) });
  };
  return (
    <div className="flex min-h-11 shrink-0 flex-wrap items-center gap-x-1 px-(--lines-margin) pt-1.5">
      <span className="font-medium tabular-nums">{t('dub.segment_count', { count: facts.count })}</span>
      <LivePreviewSwitch locked={locked} />
      <div
        role="toolbar"
        aria-label={t('dub.transcript')}
        className="flex flex-wrap items-center gap-0.5 max-[1100px]:order-last max-[1100px]:-ms-2.5 max-[1100px]:basis-full"
      >
        <Tool
          icon={<CheckCheck aria-hidden />}
          label={t('projects.all')}
          aria-pressed={allChecked}
          onClick={checkAll}
        />
        <Tool
          icon={<Undo2 aria-hidden className="turns" />}
          label={t('segmentEditing.undo')}
          labelled="widest"
          disabled={locked || undoDepth === 0}
          onClick={undoEdit}
        />
        <Tool
          icon={<Redo2 aria-hidden className="turns" />}
          label={t('segmentEditing.redo')}
          labelled="widest"
          disabled={locked || redoDepth === 0}
          onClick={redoEdit}
        />
        {facts.failed > 0 && code && (
          <Tool
            icon={<RotateCcw aria-hidden />}
            label={t('dub.retry_failed', { count: facts.failed })}
            labelled="always"
            disabled={locked || !ready}
            onClick={() => void translateDub(code, engine?.id ?? 'argos', { only: 'failed' })}
          />
        )}
        <Tool
          icon={<ClipboardPaste aria-hidden />}
          label={t('dub.paste_translation_btn')}
          disabled={locked || !code}
          aria-expanded={panel === 'pasted'}
          onClick={() => togglePanel('pasted')}
        />
        <GlossaryButton code={code} disabled={locked} />
        <MoreMenu code={code} facts={facts} locked={locked} />
        {verifiable && (
          <Tool
            icon={verifying ? <Spinner /> : <ListChecks aria-hidden />}
            label={t('dub.verify')}
            title={t('dub.qc_btn')}
            disabled={verifying || locked}
            aria-busy={verifying}
            onClick={() => void verifyDub()}
          />
        )}
      </div>
      {targets.length > 1 && (
        <div className="flex items-center gap-2 ms-2 border-s ps-3 max-[1100px]:border-0">
          <LanguagePicker
            value={translator.target}
            options={targets.map(({ lang }) => lang)}
            ariaLabel={t('dub.target_language')}
            disabled={locked}
            className="h-7 border-transparent"
            onValueChange={(name) => {
              // The picker knows only the names of the languages, while switching needs the whole
              // target. A name that matches no target changes nothing.
              const target = targets.find(({ lang }) => lang === name);
              if (target) switchEditingLanguage(target);
            }}
          />
          <span className="tabular-nums" title={`${facts.translated}/${facts.count}`}>
            {facts.translated}/{facts.count}
          </span>
        </div>
      )}
    </div>
  );
}

/**
 * Turns the stored live preview setting on or off. Its automatic end margin pushes the tools after
 * it to the far side of the row.
 */
function LivePreviewSwitch({ locked }: { locked: boolean }) {
  const { t } = useTranslation();
  const on = livePreview.use();
  const turn = () => {
    // The clip is dropped before the setting changes, in both directions, so none that was set
    // under the former mode is left over.
    setClip(null);
    livePreview.save(!on);
  };
  return (
    <Tool
      icon={<Headphones aria-hidden />}
      label={t('dub.live_preview')}
      title={t('dub.live_preview_title')}
      aria-pressed={on}
      disabled={locked}
      className="me-auto"
      onClick={turn}
    />
  );
}

/**
 * Opens and closes the glossary panel, and shows the number of terms once there are some. Terms
 * belong to a job and a language, so the button is disabled while either is missing.
 */
function GlossaryButton({ code, disabled }: { code: string | undefined; disabled: boolean }) {
  const { t } = useTranslation();
  const open = useDubView(({ panel }) => panel === 'glossary');
  const jobId = useDub((session) => session.jobId);
  // The hook has to run even without a job or a code, which is why empty strings stand in for
  // them. Terms that haven't loaded and an empty list both lead to the plain label.
  const { data: terms } = useGlossary(jobId ?? '', code ?? '', false);
  return (
    <Tool
      icon={<BookA aria-hidden />}
      label={terms?.length ? t('dub.glossary_terms', { count: terms.length }) : t('dub.glossary_label')}
      disabled={disabled || !code || !jobId}
      aria-expanded={open}
      onClick={() => togglePanel('glossary')}
    />
  );
}

/**
 * Holds the rarer commands for all lines. The lock disables the trigger and thereby the whole
 * menu; the entries add only conditions of their own, such as a job for cleaning up or a changed
 * line for restoring.
 */
function MoreMenu({ code, facts, locked }: { code: string | undefined; facts: LineFacts; locked: boolean }) {
  const { t } = useTranslation();
  const jobId = useDub((session) => session.jobId);
  const hasJob = jobId !== null;
  // True once there is at least one run to show for this job. The entry that opens the output also
  // needs the bridge, so it stays away where there is none.
  const translated = useStore(translationActivity, (all) => shownRuns(all, jobId).length > 0);
  // Both phases are started from this menu, which closes on the click, so the trigger shows the
  // progress in its place.
  const working = useDub(({ phase }) => phase === 'cleaning' || phase === 'mirroring');
  const label = t('segmentEditing.more');
  return (
    <Menu>
      <MenuTrigger
        disabled={locked}
        aria-busy={working}
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={label}
            title={label}
            className="text-muted-foreground hover:text-foreground"
          />
        }
      >
        {working ? <Spinner /> : <Ellipsis aria-hidden />}
      </MenuTrigger>
      <MenuContent align="end">
        <MenuItem disabled={!hasJob} onClick={() => void cleanUpLines()}>
          {t('dub.clean_up')}
        </MenuItem>
        <MenuItem disabled={!hasJob} onClick={() => void mirrorDelivery()}>
          {t('dub.mirror_delivery')}
        </MenuItem>
        <MenuItem onClick={() => keepDubSourceText(dubSession.getState().sourceLanguage)}>
          {t('dub.keep_source_text')}
        </MenuItem>
        <MenuItem disabled={!facts.changed} onClick={() => restoreDubSegments(code)}>
          {t('dub.restore')}
        </MenuItem>
        {facts.failed > 0 && code && (
          <MenuItem onClick={() => skipFailedDubTranslations(code)}>{t('dub.skip_failed')}</MenuItem>
        )}
        {translated && getBridge() && (
          <MenuItem onClick={() => translationActivity.setState({ open: true })}>{t('dubActivity.output')}</MenuItem>
        )}
      </MenuContent>
    </Menu>
  );
}
