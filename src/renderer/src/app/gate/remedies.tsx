/*
 * Offers the buttons for a setup or a failure, with two collapsible panels beneath them for
 * troubleshooting and setup options. The view decides which buttons and toggles exist, while local
 * state records which panel is open and which have been opened before. A panel is mounted at its
 * first opening and then only hidden, so its contents survive being closed.
 */
import { ChevronDown } from 'lucide-react';
import { useEffect, useRef, useState, type ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { FailureButtons, SetupButtons, type RemedyProps } from './remedy-buttons.tsx';

const SetupOptions = latePart(async () => (await import('./setup/setup-options.tsx')).SetupOptions);
const TroubleshootPanel = latePart(async () => (await import('./troubleshoot-panel.tsx')).TroubleshootPanel);

type Panel = 'troubleshoot' | 'options';

/** The way on: what most likely helps comes first, everything else behind a button. */
export function Remedies({ status, view, actions }: RemedyProps) {
  const { t } = useTranslation();
  // One value for both panels, so opening one closes the other.
  const [open, setOpen] = useState<Panel | null>(null);
  // What a panel holds goes on while it is closed, such as a half-filled form.
  const [opened, setOpened] = useState<ReadonlySet<Panel>>(new Set());
  const { setup, installing, failed, setupFailed, log } = view;
  // Output alone is enough outside an install: a starting backend with one log line gets the
  // details toggle, one with an empty log gets nothing.
  const canTroubleshoot = !installing && (setupFailed || failed || log !== '');
  // Stands after the hooks, which must run in every render. During an install this removes the
  // panels and what they hold, while open and opened are kept.
  if (!setup && !failed && !canTroubleshoot) return null;

  const toggle = (panel: Panel) => {
    // A new Set, because React skips an update that hands back the same object. Closing adds a
    // panel that is already in it, which changes nothing.
    setOpened(new Set(opened).add(panel));
    setOpen(open === panel ? null : panel);
  };
  return (
    <>
      {actions.folderRefused && (
        <p role="alert" className="text-destructive-foreground">
          {actions.folderRefused}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-2">
        {setup && <SetupButtons status={status} view={view} actions={actions} />}
        {failed && <FailureButtons status={status} view={view} actions={actions} />}
        <div className="ms-auto flex gap-2">
          {canTroubleshoot && (
            <PanelToggle id="troubleshoot" open={open === 'troubleshoot'} onToggle={toggle}>
              {setupFailed || failed ? t('setup.more_fixes') : t('backend.details')}
            </PanelToggle>
          )}
          {setup && (
            <PanelToggle id="options" open={open === 'options'} onToggle={toggle}>
              {t('setup.options')}
            </PanelToggle>
          )}
        </div>
      </div>
      {canTroubleshoot && opened.has('troubleshoot') && (
        <PanelBody id="troubleshoot" open={open === 'troubleshoot'}>
          <TroubleshootPanel status={status} view={view} actions={actions} />
        </PanelBody>
      )}
      {setup && opened.has('options') && (
        <PanelBody id="options" open={open === 'options'}>
          <SetupOptions status={status} view={view} actions={actions} />
        </PanelBody>
      )}
    </>
  );
}

/**
 * The id also forms the element ids: "options" gives setup-toggle-options and setup-panel-options.
 * PanelBody builds the second one itself, so both must change together for aria-controls to find
 * it.
 */
interface PanelToggleProps {
  id: Panel;
  open: boolean;
  onToggle: (id: Panel) => void;
  children: ReactNode;
}

function PanelToggle({ id, open, onToggle, children }: PanelToggleProps) {
  return (
    <Button
      id={`setup-toggle-${id}`}
      variant={open ? 'secondary' : 'ghost'}
      aria-expanded={open}
      aria-controls={`setup-panel-${id}`}
      onClick={() => onToggle(id)}
    >
      {children}
      <ChevronDown aria-hidden className={cn('transition-transform duration-200', open && 'rotate-180')} />
    </Button>
  );
}

function PanelBody({ id, open, children }: { id: Panel; open: boolean; children: ReactNode }) {
  const panel = useRef<HTMLDivElement>(null);
  // Runs after the panel is no longer hidden, also on its first mounting, as a hidden element has
  // no place to scroll to. With "nearest" a panel already in full view doesn't move the page.
  useEffect(() => {
    if (open) panel.current?.scrollIntoView({ block: 'nearest' });
  }, [open]);
  return (
    <div ref={panel} id={`setup-panel-${id}`} hidden={!open}>
      {children}
    </div>
  );
}
