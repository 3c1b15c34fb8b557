/*
 * Shows the agent's state as a badge inside an output element, which stays in the page even
 * without a badge, so that screen readers can announce what appears in it.
 */
import { AudioLines, Brain, Ear } from 'lucide-react';
import type { CallAgentState } from '#shared/wire/calls.ts';
import { Badge } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/**
 * The keys also complete the translation keys, as in `calls.agent_thinking`, so a further state
 * needs both an icon here and a text there.
 */
const ICONS = { listening: Ear, thinking: Brain, speaking: AudioLines };

/** What the agent does at this moment, as far as it is known. */
export function AgentStateIndicator({ state }: { state: CallAgentState | null }) {
  const { t } = useTranslation();
  const Icon = state && ICONS[state];
  return (
    <output className="flex">
      {Icon && (
        <Badge
          variant={state === 'thinking' ? 'warning' : 'secondary'}
          data-agent-state={state}
          className={state === 'speaking' ? '[&>svg]:text-primary-ink' : undefined}
        >
          <Icon aria-hidden />
          {t(`calls.agent_${state}`)}
        </Badge>
      )}
    </output>
  );
}
