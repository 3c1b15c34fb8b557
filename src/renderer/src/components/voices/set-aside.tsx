import { joinFacts } from '#page/i18n/joined.ts';
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';

interface SetAsideProps {
  icon: ReactNode;
  /** What a press on it does. */
  label: string;
  name: string;
  /** What else is known of it. */
  detail?: string | undefined;
  removeLabel: string;
  /** Asked before it is deleted, where it exists nowhere else. */
  question?: string | undefined;
  disabled?: boolean;
  onResume: () => void;
  onRemove: () => void;
}

/** Unsaved work that waits, to go on with. */
export function SetAside({
  icon,
  label,
  name,
  detail,
  removeLabel,
  question,
  disabled,
  onResume,
  onRemove,
}: SetAsideProps) {
  const { t } = useTranslation();
  const [asking, ask] = useMomentary(false);
  const row = (
    <div className="relative flex h-17 items-center gap-3 rounded-lg border bg-card px-3 transition-colors hover:bg-muted">
      <button
        type="button"
        aria-label={`${label}: ${joinFacts([name, detail])}`}
        disabled={disabled}
        className="absolute inset-0 cursor-default rounded-lg"
        onClick={onResume}
      />
      <span className="pointer-events-none grid size-10 shrink-0 place-items-center rounded-full bg-secondary [&>svg]:size-4">
        {icon}
      </span>
      <span className="pointer-events-none min-w-0 flex-1">
        <span className="block truncate font-medium">{label}</span>
        <span className="block truncate text-xs text-muted-foreground">{joinFacts([name, detail])}</span>
      </span>
      <IconTool
        label={removeLabel}
        className="relative"
        onClick={(event) => {
          if (question) ask(true);
          // The next one moves under the pointer: a double click must not remove that, too.
          else if (event.detail < 2) onRemove();
        }}
      >
        <X />
      </IconTool>
    </div>
  );
  if (!question) return row;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
      {row}
      {asking && (
        <QuestionInPlace
          question={question}
          confirmLabel={t('common.delete')}
          onConfirm={onRemove}
          onCancel={() => ask(false)}
        />
      )}
    </div>
  );
}
