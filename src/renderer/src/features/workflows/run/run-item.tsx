import { CircleAlert } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { StepKind } from '../document/workflow.ts';
import { readableRunError } from './run-error.ts';
import { RunResult } from './run-result.tsx';
import type { WorkflowRunItem } from './workflow-run.ts';

const FIRST_WORDS = 80;

interface RunItemProps {
  item: WorkflowRunItem;
  /** What is being done for it now. */
  working: StepKind | undefined;
  source: string;
  onExport: (result: string | Blob) => void;
}

/** One input of a run, how far it is, and what has become of it. */
export function RunItem({ item, working, source, onExport }: RunItemProps) {
  const { t } = useTranslation();
  const { name, text, error, outputStep = '', texts, audio } = item;
  const result = texts?.[outputStep] ?? audio[outputStep];
  // A run that ended with its page never got to say so.
  const state = item.state === 'ready' ? 'queued' : item.state === 'running' && !working ? 'cancelled' : item.state;
  return (
    <li className="grid grid-cols-[minmax(0,1fr)] gap-1.5 py-3">
      <div className="flex items-baseline gap-3">
        <span dir="auto" className="text-page-start min-w-0 flex-1 truncate font-medium" title={name}>
          {name}
          {/* A script between lines has only its number for a name. */}
          {text && <span className="ms-2 font-normal text-muted-foreground">{text.slice(0, FIRST_WORDS)}</span>}
        </span>
        <span className={cn('text-xs text-muted-foreground', state === 'failed' && 'text-destructive-foreground')}>
          {t(working ? `workflows.step_${working}` : `batch.status_${state}`)}
        </span>
      </div>
      {error && (
        <p role="alert" className="flex items-start gap-1.5 text-destructive-foreground">
          <CircleAlert className="mt-0.5 size-4 shrink-0" />
          <span className="min-w-0 wrap-anywhere">{readableRunError(t, error)}</span>
        </p>
      )}
      {result !== undefined && <RunResult result={result} source={source} onExport={() => onExport(result)} />}
    </li>
  );
}
