/*
 * Keeps usage reporting in line with the user's answer and with the backend's state, and renders
 * nothing. An answer given during setup is first handed to the backend; until that is done, an
 * early yes lets events be captured, but the sender holds them back. Three values steer the
 * effects: agreed means the backend has the yes, allowed also covers the waiting time, and known
 * says that there is enough to decide on. The funnel sees each status and supplies the setup
 * events.
 */
import { useEffect, useRef, useState } from 'react';
import type { BackendStatus } from '#shared/wire/backend.ts';
import {
  analyticsAvailable,
  capture,
  capturePageview,
  disableAnalytics,
  enableAnalytics,
  setAnalyticsSender,
} from '#page/lib/analytics.ts';
import { answerAnalytics, useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { isBackendReachable } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { appVersion, getBridge } from '#page/lib/bridge.ts';
import { routeBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';
import { setupWasCompleted } from '#page/lib/setup-progress.ts';
import { earlyAnswer } from './early-answer.ts';
import { flushPendingAnalytics, followAgreement, sendAnalytics } from './sender.ts';
import { SetupFunnel } from './setup-funnel.ts';

// Runs on import, so the sender is in place before an effect below can capture anything.
setAnalyticsSender(sendAnalytics);

const commonProps = ({ runtimePath }: BackendStatus) => ({
  app_version: appVersion(),
  platform: getBridge()?.app.platform,
  install_channel: runtimePath ? 'installer' : 'source',
});

/** Hands the answer that was given before setup over to the backend, once, unless that has an answer already. */
function useHandOver(): 'due' | 'failed' | 'done' {
  const { data: consent } = useAnalyticsConsent();
  const early = earlyAnswer.use();
  // A ref, so that one mount makes a single attempt even if consent changes afterwards. After a
  // failure the early answer stays unsettled, and a later mount tries again.
  const tried = useRef(false);
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    if (!consent?.available || !early || early.settled) return;
    // The backend's own answer wins. If it was prompted and has a no, an early yes is overwritten
    // with enabled false and settled true.
    if (consent.prompted || consent.opted_in) earlyAnswer.save({ enabled: consent.opted_in, settled: true });
    else if (!tried.current) {
      tried.current = true;
      answerAnalytics(early.enabled).then(
        () => earlyAnswer.save({ ...early, settled: true }),
        () => setFailed(true),
      );
    }
  }, [consent, early]);
  // Also the result when there was no early answer at all, since nothing is left to hand over.
  if (!early || early.settled) return 'done';
  return failed ? 'failed' : 'due';
}

/** Keeps reporting switched on or off as the user has answered, and tells of the first setup. */
export function AnalyticsRuntime(): null {
  const status = useBackendStatus();
  const { data: consent } = useAnalyticsConsent();
  const early = earlyAnswer.use();
  const handOver = useHandOver();
  // Created once for each mount, because the funnel remembers the previous stage from one status
  // to the next.
  const [funnel] = useState(() => new SetupFunnel());
  const off = status.analyticsDisabled === true;

  const earlyYes = early?.enabled === true && handOver === 'due';
  const agreed = !off && consent?.available === true && consent.opted_in;
  // Until the backend has taken the early yes over, its own state still says that nobody was asked.
  const waits = !off && earlyYes && (consent ? consent.available && !consent.prompted : analyticsAvailable());
  const allowed = agreed || waits;
  // False while consent hasn't loaded and there is no early no. Reporting is then not explicitly
  // switched off unless it had been on.
  const known = off || consent !== undefined || early?.enabled === false;

  // Effects run in the order they are declared: reporting is switched on here and the sender is
  // told below before anything is captured. The cleanup switches it off again when allowed changes
  // or the component goes.
  useEffect(() => {
    if (allowed) {
      enableAnalytics();
      return disableAnalytics;
    }
    if (known) disableAnalytics();
    return undefined;
  }, [allowed, known]);

  useEffect(() => {
    // Passes one of three values: true once the backend has the yes, undefined while an early yes
    // waits, which keeps the queued events, and false otherwise, which empties the queue.
    followAgreement(agreed || (allowed ? undefined : false));
    if (!agreed) return;
    const screen = routeBreadcrumb(location.hash);
    capture('screen_viewed', { stage: screen });
    capturePageview(screen);
  }, [allowed, agreed]);

  const reachable = isBackendReachable(status.stage);
  // Sends what was queued as soon as the backend can be reached, without waiting for the next
  // event to set it off.
  useEffect(() => {
    if (reachable) flushPendingAnalytics();
  }, [reachable]);

  useEffect(() => {
    // Called even when nothing may be sent, so the funnel's memory of the stage stays current.
    // Events returned meanwhile are dropped and not made up for later.
    const events = funnel.observe(status, setupWasCompleted(), allowed);
    if (allowed) for (const { name, props } of events) capture(name, { ...commonProps(status), ...props });
  }, [funnel, status, allowed]);
  return null;
}
