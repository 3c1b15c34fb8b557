/*
 * Frames the workflow canvas with the page header and leads over to the calls page. It owns the
 * `running` flag, which the canvas reports and gets back as a prop, so that header and canvas lock
 * together. Both ways to the calls page, the header button and a step's call, pass through
 * `openCalls`.
 */
import { Phone, Workflow } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { prepareCall, type PreparedCall } from '#page/lib/calls/prepared-call.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { WorkflowCanvas } from './workflow-canvas.tsx';

/** Workflows: drawn once, and run again and again. */
export function WorkflowsPage() {
  const { t } = useTranslation();
  const { hasPage, navigate } = usePages();
  const [running, setRunning] = useState(false);
  // Null, from the header button, opens the page without a prepared call. A step hands over its
  // `phone` as `to` and its `text` as `brief`.
  function openCalls(call: PreparedCall | null) {
    // Comes before the navigation, so the call is in place when the calls page opens.
    prepareCall(call);
    runRendererTask('Open Calls from the workflow canvas', () => navigate('/calls'));
  }
  return (
    <>
      <WorkspaceHeader>
        <Workflow aria-hidden className="text-icon-muted" />
        <h1 className="me-auto">{t('workflows.title')}</h1>
        {hasPage('/calls') && (
          <Button variant="outline" size="sm" disabled={running} onClick={() => openCalls(null)}>
            <Phone aria-hidden />
            <span className="@max-[30rem]/workspace:sr-only">{t('calls.title')}</span>
          </Button>
        )}
      </WorkspaceHeader>
      <WorkflowCanvas
        running={running}
        onRunning={setRunning}
        onCalls={({ phone, text }) => openCalls({ to: phone, brief: text })}
      />
    </>
  );
}
