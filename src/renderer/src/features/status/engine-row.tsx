/*
 * Draws one engine family as a row with its name, its model and a mark for its state. The same
 * content is wrapped either in a link to the family's settings or in a button that unfolds details
 * below it, depending on the level. The row keeps no open state: it gets `open` and reports clicks
 * through `onToggle`, which leaves the list in charge. Being offline overrides whatever state the
 * row last had, in the words as well as in the mark.
 */
import { ChevronRight } from 'lucide-react';
import { useId, type ReactNode } from 'react';
import { CopyButton } from '#page/components/copy-button.tsx';
import { ComputeVendorIcon } from '#page/components/models/compute-vendor-icon.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { formatComputeRuntime } from '#page/lib/engines/compute-runtime.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import {
  compactEngineName,
  engineStateTone,
  modelLabel,
  sidebarToolState,
  type EngineState,
  type EngineStatusRow,
} from './engine-state.ts';
import { StateMark } from './state-mark.tsx';

/**
 * These states show a spinner in place of the mark. Work in progress isn't among them: it keeps
 * the mark, with its busy tone.
 */
const IN_CHANGE: ReadonlySet<EngineState> = new Set(['engineRuntime.loading', 'network.switching', 'common.saving']);
/** Nothing to worry about: the mark says enough. */
const QUIET: ReadonlySet<EngineState> = new Set(['engineRuntime.idle', 'engineRuntime.ready']);

interface EngineRowProps {
  row: EngineStatusRow;
  /** At `models` it leads to the family's settings, at `details` it unfolds. */
  level: 'models' | 'details';
  /** Whether the backend can be reached. */
  online: boolean;
  /**
   * Has an effect at `details` alone; at `models` neither the arrow nor the markup follows it.
   */
  open: boolean;
  onToggle: () => void;
}

/** How the engines of one family do, in one line. */
export function EngineRow({ row, level, online, open, onToggle }: EngineRowProps) {
  const { t } = useTranslation();
  // Ties the button to the section that it unfolds, and stays unique with several rows on the
  // page.
  const id = useId();
  const { family, Icon, detail, state } = row;
  const name = t(`sidebarTools.${family}`);
  // Offline yields the offline text for any state, so a stale "ready" is never read out.
  const status = t(sidebarToolState(state, online));
  // The check for `online` keeps a row from spinning on a state that was read before the
  // connection went.
  const changes = online && IN_CHANGE.has(state);

  // A name from the catalogue comes first. Without one, a detail such as "owner/some-model" is cut
  // to "some-model", and a detail without a slash gives way to the engine's title.
  const model = modelLabel(row);
  // Shared by both wrappers, so it must hold nothing that can be clicked itself. The status text
  // is hidden from view when it would repeat the model's text, or when the engine is idle or ready
  // and online; the mark's tooltip still carries it.
  const content = (
    <>
      <Icon aria-hidden />
      <span className="grid min-w-0 flex-1">
        <span className="flex items-center gap-1">
          <span className="truncate">{name}</span>
          <ChevronRight
            aria-hidden
            className={cn(
              'size-3.5 text-icon-muted opacity-0 transition group-hover:opacity-100 group-focus-visible:opacity-100',
              open && level === 'details' ? 'rotate-90 opacity-100' : 'turns',
            )}
          />
        </span>
        <span className="flex gap-2 text-xs text-muted-foreground">
          <bdi className="min-w-0 flex-1 truncate text-page-start" title={detail}>
            {model}
          </bdi>
          <span className={cn((status === model || (online && QUIET.has(state))) && 'sr-only')}>{status}</span>
        </span>
      </span>
      <span title={status} className="grid size-4 place-items-center">
        {changes ? (
          <Spinner className="size-3.5 text-icon-muted" />
        ) : (
          <StateMark tone={online ? engineStateTone(state) : 'neutral'} />
        )}
      </span>
    </>
  );
  // The `group` class is what lets the arrow appear when the whole row is hovered or focused.
  const look = cn(listRow, 'group min-h-10 py-0.5');

  // A link has nothing to unfold, so `onToggle` isn't used here. Its label adds the invitation to
  // change the model, since the label replaces the visible text for assistive technology.
  if (level === 'models')
    return (
      <li aria-busy={changes || undefined}>
        <PageLink
          to={`/settings/models/${family}`}
          current={false}
          aria-label={`${name}: ${status}. ${t('modelSettings.change')}`}
          className={look}
        >
          {content}
        </PageLink>
      </li>
    );
  // `aria-controls` is set while open and not otherwise, because the section with that id isn't in
  // the page until then.
  return (
    <li aria-busy={changes || undefined}>
      <button
        type="button"
        aria-expanded={open}
        aria-controls={open ? id : undefined}
        aria-label={`${name}: ${status}`}
        className={look}
        onClick={onToggle}
      >
        {content}
      </button>
      {open && <Details id={id} row={row} name={name} />}
    </li>
  );
}

/**
 * The engine's name is left out when it equals the detail, as in a dictation row, where both are
 * the model's label. Unlike the row above, this shows the detail uncut, and the copy button takes
 * that same full text.
 */
function Details({ id, row, name }: { id: string; row: EngineStatusRow; name: string }) {
  const { t } = useTranslation();
  const { family, title, detail, runtime, problem } = row;
  return (
    <section id={id} aria-label={name} className="grid gap-2 ps-8 pe-2 pt-1 pb-3 text-xs">
      <dl className="grid gap-1.5">
        {title && title !== detail && <Fact name={t('sidebarTools.engineLabel')}>{compactEngineName(title)}</Fact>}
        <Fact name={t('sidebarTools.modelLabel')}>
          <span className="flex items-start gap-1">
            <bdi className="min-w-0 flex-1 font-mono text-page-start">{detail}</bdi>
            <CopyButton iconOnly text={detail} size="icon-xs" label={t('sidebarTools.copyModel')} className="-my-1" />
          </span>
        </Fact>
        {runtime && (
          <Fact name={t('sidebarTools.runsOn')}>
            <ComputeVendorIcon runtime={runtime} className="me-1.5 inline size-3.5 align-[-0.15em]" />
            {formatComputeRuntime(runtime)}
          </Fact>
        )}
      </dl>
      {problem && <p className="rounded-md bg-warning-surface px-2 py-1.5 wrap-anywhere">{problem}</p>}
      <PageLink
        to={`/settings/models/${family}`}
        current={false}
        className="w-fit rounded-sm text-primary-ink hover:underline"
      >
        {t('modelSettings.change')}
      </PageLink>
    </section>
  );
}

/**
 * Must stand inside a `dl`, where a `div` may group a term with its description.
 */
const Fact = ({ name, children }: { name: string; children: ReactNode }) => (
  <div>
    <dt className="text-muted-foreground">{name}</dt>
    <dd className="wrap-anywhere">{children}</dd>
  </div>
);
