import { X } from 'lucide-react';
import { useEffect, useState, type ReactNode } from 'react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';

interface ToolPanelProps {
  title: string;
  /** Beside the title. */
  count?: ReactNode;
  description: string;
  actions?: ReactNode;
  closeLabel: string;
  onClose: () => void;
  footer: ReactNode;
  children: ReactNode;
}

/** A tool for all lines that stands above them. They stay in sight, however much there is in it. */
export function ToolPanel({
  title,
  count,
  description,
  actions,
  closeLabel,
  onClose,
  footer,
  children,
}: ToolPanelProps) {
  useReturningFocus();
  return (
    <section data-line-tool aria-label={title} className="flex min-h-0 shrink flex-col overflow-y-auto border-b">
      <header className="flex items-start gap-2 px-(--lines-margin) pt-3 pb-2">
        <div className="min-w-0 flex-1">
          <h2 className="flex items-baseline gap-2 font-medium">
            {title}
            {count}
          </h2>
          <p className="text-muted-foreground">{description}</p>
        </div>
        {actions}
        <IconTool label={closeLabel} className="flush-end" onClick={onClose}>
          <X aria-hidden />
        </IconTool>
      </header>
      <div className="min-h-24 flex-1 overflow-y-auto px-(--lines-margin) py-1">{children}</div>
      <footer className="flex items-center justify-end gap-2 px-(--lines-margin) py-3">{footer}</footer>
    </section>
  );
}

/** Whoever closes the panel from within is back at the button that opened it. */
function useReturningFocus(): void {
  const [opener] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
    },
    [opener],
  );
}
