import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';

interface SetAsideProps {
  icon: ReactNode;
  /** What a press on it does. */
  label: string;
  name: string;
  /** What else is known of it. */
  detail?: string | undefined;
  removeLabel: string;
  disabled?: boolean;
  onResume: () => void;
  onRemove: () => void;
}

/** Unsaved work that waits, to go on with. */
export function SetAside({ icon, label, name, detail, removeLabel, disabled, onResume, onRemove }: SetAsideProps) {
  return (
    <div className="relative flex h-17 items-center gap-3 rounded-lg border bg-card px-3 transition-colors hover:bg-muted">
      <button
        type="button"
        aria-label={`${label}: ${detail ? `${name} · ${detail}` : name}`}
        disabled={disabled}
        className="absolute inset-0 cursor-default rounded-lg"
        onClick={onResume}
      />
      <span className="pointer-events-none grid size-10 shrink-0 place-items-center rounded-full bg-secondary [&>svg]:size-4">
        {icon}
      </span>
      <span className="pointer-events-none min-w-0 flex-1">
        <span className="block truncate font-medium">{label}</span>
        <span className="block truncate text-xs text-muted-foreground">
          <bdi>{name}</bdi>
          {detail && ` · ${detail}`}
        </span>
      </span>
      <IconTool label={removeLabel} className="relative" onClick={onRemove}>
        <X />
      </IconTool>
    </div>
  );
}
