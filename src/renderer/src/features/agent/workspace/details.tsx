/*
 * Draws the part of the agent dock that opens to show which features the agent may work on,
 * whether it gets the source, and the end of the backend log. The choices live in the dock store:
 * the controls write there, and the components read them back through useAgentDock, so there is no
 * local copy to keep in step. The controls for features and source are locked while an agent runs.
 * Opening the panel is also reported to the parent.
 */
import { FolderOpen, Wrench } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { ExternalLink } from '#page/components/external-link.tsx';
import { LogText } from '#page/components/log-text.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { useAgentRuns } from '../conversation.ts';
import { setAgentDock, toggleFeature, useAgentDock } from '../dock.ts';
import { chooseCheckout } from '../requests.ts';
import { allFeatures, featureLabels } from './features.ts';

/**
 * Counted from the end: of 100 lines the last 40 are shown, and a shorter log is shown whole.
 */
const LOG_LINES = 40;

/** What the agent may work on, and what it gets to know. */
export function Details({ onShown }: { onShown: () => void }) {
  const { details } = useAgentDock();
  // Calls the newest onShown without making it a dependency of the effect. A parent that passes a
  // new function on each render doesn't set off another call.
  const shown = useEffectEvent(onShown);
  // Runs after the panel has been rendered, so onShown can already find it in the page. It also
  // fires on mount if the details are open by then, but not when they close.
  useEffect(() => {
    if (details) shown();
  }, [details]);
  return details && <DetailsPanel />;
}

function DetailsPanel() {
  const { t } = useTranslation();
  const { features, source } = useAgentDock();
  const runs = useAgentRuns();
  return (
    <div data-slot="agent-details" className="grid grid-cols-[minmax(0,1fr)] justify-items-start gap-3 border-b py-3">
      <div role="group" aria-label={t('agentWorkspace.features')} className="flex flex-wrap gap-1.5">
        {allFeatures.map((feature) => (
          <Toggle
            key={feature}
            variant="outline"
            size="sm"
            disabled={runs}
            pressed={features.includes(feature)}
            onPressedChange={(pressed) => toggleFeature(feature, pressed)}
          >
            {t(featureLabels[feature])}
          </Toggle>
        ))}
      </div>
      <label className="flex items-center gap-2">
        <Checkbox disabled={runs} checked={source} onCheckedChange={(checked) => setAgentDock({ source: checked })} />
        <Wrench aria-hidden className="-me-0.5 size-3.5 text-icon-muted" />
        {t('agentWorkspace.source')}
      </label>
      {source && <SourceCheckout disabled={runs} />}
      <Disclosure label={t('repairAgent.contextNotice')} size="xs" className="w-full">
        <BackendLog />
      </Disclosure>
    </div>
  );
}

/**
 * The keys are the refusal reasons that have a text of their own. A new reason needs an entry
 * here, or it gets the general message of refusalKey.
 */
const REFUSALS = {
  installed_app: 'repairAgent.sourceRejected.installed_app',
  not_git: 'repairAgent.sourceRejected.not_git',
  not_ondrelle: 'repairAgent.sourceRejected.not_ondrelle',
  read_only: 'repairAgent.sourceRejected.read_only',
} as const;
/**
 * The reason is a plain string, so it is looked up among own keys only: "not_git" finds its text,
 * while an unlisted reason, or an inherited name such as "toString", falls back to the general
 * message.
 */
const refusalKey = (reason: string) =>
  Object.hasOwn(REFUSALS, reason) ? REFUSALS[reason as keyof typeof REFUSALS] : 'repairAgent.chooseFailed';

/**
 * The path, the refusal and the hint on getting a checkout are shown independently. A path can
 * stand here together with the hint, because the hint depends on checkout.available and not on
 * whether a path is set. The clone command is left out where no repository address is configured.
 */
function SourceCheckout({ disabled }: { disabled: boolean }) {
  const { t } = useTranslation();
  const { checkout, refusal } = useAgentDock();
  const { repository } = outsideAddresses;
  return (
    <div className="grid max-w-full grid-cols-[minmax(0,1fr)] justify-items-start gap-2">
      <div className="flex max-w-full items-center gap-2">
        <Button variant="outline" size="sm" disabled={disabled} onClick={() => void chooseCheckout()}>
          <FolderOpen aria-hidden />
          {t('settings.models_dir_choose')}
        </Button>
        {checkout.path && (
          <bdi dir="ltr" title={checkout.path} className="truncate font-mono text-xs text-muted-foreground">
            {checkout.path}
          </bdi>
        )}
      </div>
      {refusal && (
        <p role="alert" className="text-xs text-destructive-foreground">
          {t(refusalKey(refusal))}
        </p>
      )}
      {!checkout.available && (
        <>
          <p className="text-xs text-muted-foreground">{t('repairAgent.noSource')}</p>
          {repository && (
            <code
              dir="ltr"
              className="max-w-full rounded-sm bg-code-background px-2 py-1 text-xs wrap-anywhere select-all"
            >
              git clone {repository.home}
            </code>
          )}
          <ExternalLink href={guideUrl('agents', 'source-checkouts')} variant="link" showIcon={false}>
            {t('common.learn_more')}
          </ExternalLink>
        </>
      )}
    </div>
  );
}

/**
 * Reads the backend status here and not in DetailsPanel, so that new log lines render this text
 * again without the controls around it.
 */
const BackendLog = () => <LogText>{useBackendStatus().logTail.slice(-LOG_LINES).join('\n')}</LogText>;
