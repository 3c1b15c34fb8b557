/*
 * Draws the row of controls for the agent dock: which agent works, in which of two modes, and
 * whether the details are open. The dock store holds all three, so each control shows the stored
 * value and writes a change straight back. Agent and mode are locked during a run, while the
 * details can still be opened and closed.
 */
import { Asterisk, ChevronDown, CodeXml, Pi, SquareTerminal, type LucideIcon } from 'lucide-react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { AgentAvailability } from '#shared/wire/agents.ts';
import { useAgentRuns } from '../conversation.ts';
import { agentDock, setAgentDock, useAgentDock } from '../dock.ts';

/**
 * Typed as a Record over the ids, so an agent added to AgentAvailability fails the type check
 * until it has an icon here.
 */
const ICONS: Record<AgentAvailability['id'], LucideIcon> = {
  codex: SquareTerminal,
  claude: Asterisk,
  opencode: CodeXml,
  pi: Pi,
};

/** Which agent works, whether it may change anything, and the way to what it may work on. */
export function Options() {
  const { t } = useTranslation();
  // The details value read here is for display. The button's click handler asks the store again,
  // so it flips the state as it is at the time of the click.
  const { agents, harness, mode, details } = useAgentDock();
  const runs = useAgentRuns();
  // Undefined when the stored harness isn't among the listed agents. The group then gets an empty
  // value and shows none of them as pressed.
  const chosen = agents.find(({ id }) => id === harness);
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 pb-2">
      {agents.length > 0 && (
        <ToggleGroup
          aria-label={t('agentWorkspace.harness')}
          size="sm"
          className="-ms-2"
          value={chosen ? [harness] : []}
          onValueChange={([next]) => {
            // An empty selection leaves next undefined, no agent matches, and the stored choice
            // stays. Pressing the chosen agent again therefore can't leave the dock without one.
            const agent = agents.find(({ id }) => id === next);
            if (agent) setAgentDock({ harness: agent.id });
          }}
        >
          {agents.map((agent) => (
            <Harness key={agent.id} agent={agent} disabled={runs} />
          ))}
        </ToggleGroup>
      )}
      {agents.length > 0 && <span aria-hidden className="h-4 border-s @max-[30rem]/dock:hidden" />}
      <ToggleGroup
        aria-label={t('agentWorkspace.mode')}
        size="sm"
        className="@max-[30rem]/dock:-ms-2"
        disabled={runs}
        value={[mode]}
        onValueChange={([next]) => {
          // Lets through just the two known modes. An empty selection is ignored, so one mode
          // stays pressed.
          if (next === 'diagnose' || next === 'fix') setAgentDock({ mode: next });
        }}
      >
        <ToggleGroupItem value="diagnose">{t('agentWorkspace.plan')}</ToggleGroupItem>
        <ToggleGroupItem value="fix">{t('agentWorkspace.autopilot')}</ToggleGroupItem>
      </ToggleGroup>
      <Button
        variant="ghost"
        size="xs"
        className="ms-auto text-muted-foreground flush-end hover:text-foreground aria-expanded:bg-transparent"
        aria-expanded={details}
        onClick={() => setAgentDock({ details: !agentDock.getState().details })}
      >
        {t('agentWorkspace.features')}
        <ChevronDown aria-hidden className={cn('transition-transform', details && 'rotate-180')} />
      </Button>
    </div>
  );
}

/**
 * An agent that isn't installed stays visible but disabled, with the reason attached through
 * descriptionId. A run disables the item too, but gives no such reason. In a narrow dock the label
 * of an agent that isn't pressed is hidden from view and kept for screen readers.
 */
function Harness({
  agent: { id, label, available, version },
  disabled,
}: {
  agent: AgentAvailability;
  disabled: boolean;
}) {
  const { t } = useTranslation();
  const Icon = ICONS[id];
  return (
    <DisabledReason reason={available ? null : t('repairAgent.notInstalled')}>
      {(descriptionId) => (
        <ToggleGroupItem
          value={id}
          aria-describedby={descriptionId}
          title={version || undefined}
          disabled={disabled || !available}
          className="group/harness"
        >
          <Icon aria-hidden />
          <span className="@max-[40rem]/dock:group-not-data-pressed/harness:sr-only">{label}</span>
        </ToggleGroupItem>
      )}
    </DisabledReason>
  );
}
