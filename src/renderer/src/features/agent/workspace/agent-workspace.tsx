/*
 * Lays out the agent's dock: a header and the options at the top, the details and the conversation
 * scrolling in the middle, and the field for the next request at the foot. The parts share their
 * state through the dock and conversation stores rather than through props. Scrolling is the
 * exception, as it is wired up here.
 */
import { Bot, SquarePen, X } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useFollowEnd } from '#page/lib/layout/use-follow-end.ts';
import { useAgentRuns } from '../conversation.ts';
import { chosenAgent, lacksAgent, setAgentDock, useAgentDock } from '../dock.ts';
import { DockColumn, DockFrame } from '../dock-frame.tsx';
import { beginNewChat } from '../requests.ts';
import { Composer } from './composer.tsx';
import { Conversation } from './conversation-log.tsx';
import { Details } from './details.tsx';
import { Options } from './options.tsx';

const NEAR_END = 60;

export function AgentWorkspace() {
  const { t } = useTranslation();
  // One scroller serves three parts: the middle column carries the ref, the details can bring its
  // start into view, and sending makes it follow the end again.
  const { scroller, showStart, followEnd } = useFollowEnd(NEAR_END);
  return (
    <DockFrame label={t('repairAgent.title')} resizable className="@container/dock">
      <DockColumn>
        <Header />
        <Options />
      </DockColumn>
      <div className="border-b" />
      <PageColumn ref={scroller}>
        <Details onShown={showStart} />
        <Conversation />
      </PageColumn>
      <DockColumn className="pt-1 pb-3">
        <Composer onSent={followEnd} />
      </DockColumn>
    </DockFrame>
  );
}

/**
 * Says how the agent stands. While it runs, a new chat can't be begun, but the dock can still be
 * closed.
 */
function Header() {
  const { t } = useTranslation();
  const runs = useAgentRuns();
  const dock = useAgentDock();
  // Before any programs are listed, lacksAgent is false and no agent is found, so nothing is said.
  // With a filled list, a chosen agent that is absent or unavailable reads as not installed, and
  // otherwise as ready.
  const ready = lacksAgent(dock) ? 'repairAgent.notInstalled' : chosenAgent(dock) && 'repairAgent.ready';
  const state = runs ? 'common.loading' : ready;
  return (
    <header className="flex h-10 items-center gap-2">
      <Bot aria-hidden className="text-muted-foreground" />
      <h2 className="truncate font-medium">{t('repairAgent.title')}</h2>
      <span role="status" className="flex min-w-0 flex-1 items-center gap-1.5 text-xs text-muted-foreground">
        {runs && <Spinner className="size-3.5" />}
        {state && t(state)}
      </span>
      <Button
        variant="ghost"
        size="sm"
        className="text-muted-foreground hover:text-foreground"
        disabled={runs}
        onClick={beginNewChat}
      >
        <SquarePen aria-hidden />
        {t('agentWorkspace.new_chat')}
      </Button>
      <IconTool label={t('common.close')} className="flush-end" onClick={() => setAgentDock({ open: false })}>
        <X />
      </IconTool>
    </header>
  );
}
