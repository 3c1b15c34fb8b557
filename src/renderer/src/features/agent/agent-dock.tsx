/*
 * Decides what stands at the window's edge for the agent: its workspace, the dock of running
 * translations, or a small tab that opens the workspace. Without the bridge nothing is drawn. The
 * open flag and the pending request live in the agentDock store, which the tab, the dock and the
 * request hooks share. Requests from elsewhere in the page are first received into the dock and
 * then sent by a second effect, once for each change that could matter to them.
 */
import { Bot } from 'lucide-react';
import { useEffect } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { isByPointer } from '#page/lib/by-pointer.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { shownRuns, translationActivity } from '#page/lib/dubbing/translation-activity.ts';
import { REPAIR_AGENT_OPEN_EVENT, takePendingRepairRequest } from '#page/lib/repair-request.ts';
import { CallQuestion } from './call-question.tsx';
import { useAgentRuns } from './conversation.ts';
import { agentDock, chosenAgent, followAgent, rescanAgents, setAgentDock } from './dock.ts';
import { receiveAgentRequest, sendPendingRequest } from './requests.ts';
import { TranslationDock } from './translations/translation-dock.tsx';
import { AgentWorkspace } from './workspace/agent-workspace.tsx';

/** Where a person talks to an agent program of theirs. Only the host can start one. */
export const AgentDock = () =>
  getBridge() && (
    <>
      <Dock />
      <CallQuestion />
    </>
  );

function Dock() {
  const open = useStore(agentDock, (dock) => dock.open);
  const runs = useAgentRuns();
  const jobId = useDub((session) => session.jobId);
  // The selector gives a boolean, so progress within a translation doesn't draw the dock again;
  // only a change of the answer does.
  const translated = useStore(translationActivity, (all) => all.open && shownRuns(all, jobId).length > 0);
  useEffect(followAgent, []);
  useRequests(runs);
  // What beginAppActivity returns serves as the effect's cleanup, so the activity ends when the
  // run does or when the dock is unmounted.
  useEffect(() => (runs ? beginAppActivity('agent') : undefined), [runs]);
  useEffect(() => {
    if (open) rescanAgents();
  }, [open]);

  // The open workspace wins over translations, and a running agent keeps the translations from
  // docking. With open false, translated true and runs true this is false, and the tab with its
  // running dot is shown.
  const docked = open || (translated && !runs);
  const { ref: launcher, ...dock } = useFocusOnSuccessor(docked);
  if (docked)
    return (
      <div className="contents" {...dock}>
        {open ? <AgentWorkspace /> : <TranslationDock />}
      </div>
    );
  return createPortal(
    // After a click it doesn't wait for a key: the next space bar would open the dock again.
    <div ref={isByPointer() ? undefined : launcher} className="contents">
      <Launcher runs={runs} />
    </div>,
    document.body,
  );
}

function useRequests(runs: boolean): void {
  useEffect(() => {
    const take = () => {
      const request = takePendingRepairRequest();
      if (request) receiveAgentRequest(request);
    };
    // A request may have been left before the listener existed, and its event is then gone.
    // Looking once at mount picks it up.
    take();
    window.addEventListener(REPAIR_AGENT_OPEN_EVENT, take);
    return () => window.removeEventListener(REPAIR_AGENT_OPEN_EVENT, take);
  }, []);
  const pending = useStore(agentDock, (dock) => dock.pending);
  const ready = useStore(agentDock, (dock) => chosenAgent(dock)?.available);
  // The three values aren't passed on; they only say when to call again. A request that came
  // during a run, for example, gets another call when runs turns false, or when the chosen agent
  // becomes available.
  useEffect(sendPendingRequest, [pending, ready, runs]);
}

/** A tab at the window's edge, beside the page's scroll bar. At rest both fit the page's margin, and so it covers nothing. */
function Launcher({ runs }: { runs: boolean }) {
  const { t } = useTranslation();
  return (
    <Tooltip>
      <TooltipTrigger
        aria-label={t('repairAgent.title')}
        className="fixed end-2 top-1/2 z-20 flex h-11 w-3.5 -translate-y-1/2 cursor-default items-center justify-center rounded-sm border bg-popover text-icon-muted transition-[width,color] duration-200 hover:w-9 hover:text-foreground focus-visible:w-9"
        onClick={() => setAgentDock({ open: true })}
      >
        <Bot aria-hidden className="size-3" />
        {runs && <span data-slot="agent-runs" className="absolute start-1 top-1 size-1.5 rounded-full bg-primary" />}
      </TooltipTrigger>
      <TooltipContent side="inline-start">{t('repairAgent.title')}</TooltipContent>
    </Tooltip>
  );
}
