/*
 * Shows that no speech engine is ready and offers what mends it. One EngineSetup object feeds the
 * button, the progress and the notices, so they agree on whether a download is under way: while
 * setup.install is set, the notice shows progress in place of the button. EngineNotice obtains
 * that object itself, whereas the other setup parts take it from their caller. NotReadyNotice is
 * the plain banner beneath them and knows nothing of engines.
 */
import { TriangleAlert, Wrench } from 'lucide-react';
import type { ReactNode } from 'react';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { ReadyEngine } from '#page/components/models/ready-engine.tsx';
import { useEngineSetup, type EngineSetup, type SpeechWork } from '#page/components/models/use-engine-setup.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

interface SetupProps {
  setup: EngineSetup;
  className?: string;
}

/** The download that the setup follows, with what can be done about it. */
export function EngineSetupProgress({ setup: { install }, className }: SetupProps) {
  // Covers both a setup that follows no download and a download without a view yet. Dismissing is
  // handed on only in the failed stage; a download in progress offers cancelling instead.
  if (!install?.view) return null;
  return (
    <InstallProgress
      className={className}
      view={install.view}
      busy={install.busy}
      onCancel={() => void install.cancel()}
      onRetry={() => void install.retry()}
      onDismiss={install.view.stage === 'failed' ? install.dismiss : undefined}
    />
  );
}

/**
 * Runs setup.fix on a press. It stays focusable while disabled, so keyboard focus isn't lost when
 * the press itself disables the button.
 */
export function EngineSetupButton({ setup, primary = false, className }: SetupProps & { primary?: boolean }) {
  const { t } = useTranslation();
  const failed = setup.install?.view?.stage === 'failed';
  // A failed download leaves setup.install set, so its presence alone doesn't mean work. With a
  // failed stage and busy false the button can be pressed again; with any other stage it stays
  // disabled.
  const working = setup.busy || (setup.install !== undefined && !failed);
  return (
    <Button
      variant={primary ? 'default' : 'outline'}
      size={primary ? 'lg' : 'sm'}
      className={cn('min-w-0 shrink', className)}
      disabled={working}
      focusableWhenDisabled
      aria-busy={working}
      onClick={() => void setup.fix()}
    >
      {working ? <Spinner /> : <Wrench aria-hidden />}
      <span className="truncate">{t('engines.set_up')}</span>
    </Button>
  );
}

/** The line above a composer whose main button is the setup; `id` names it for that button. */
export function EngineSetupStatus({ setup, id }: SetupProps & { id?: string }) {
  const { t } = useTranslation();
  return (
    <div id={id} className="grid gap-2">
      <div role="status" className="flex min-w-0 items-center gap-2">
        <TriangleAlert aria-hidden className="text-warning-foreground" />
        <span className="truncate">{t('engines.none_ready_title')}</span>
        <ReadyEngine />
      </div>
      {setup.reason && <p className="ps-6 text-muted-foreground wrap-anywhere">{setup.reason}</p>}
      <EngineSetupProgress setup={setup} />
    </div>
  );
}

/** Leads to the models of a family, once the application has a page of them. */
export function SetUpLink({ family }: { family: 'tts' | 'asr' | 'dictation' }) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // The assertion keeps the three possible paths as literal types instead of a plain string. For
  // the family 'asr' the path is /settings/models/asr.
  const path = `/settings/models/${family}` as const;
  if (!hasPage(path)) return null;
  return (
    <Button variant="outline" size="sm" render={<PageLink to={path} />}>
      <Wrench aria-hidden />
      {t('engines.set_up')}
    </Button>
  );
}

interface NotReadyNoticeProps {
  title: string;
  /**
   * In the compact form this is a tooltip and text for screen readers; only the full form shows it
   * openly.
   */
  body?: string;
  action?: ReactNode;
  compact?: boolean;
  className?: string;
}

/** The one banner for whatever is not ready yet. */
export function NotReadyNotice({ title, body, action, compact = false, className }: NotReadyNoticeProps) {
  const mark = (
    <span
      aria-hidden
      className="grid size-7 shrink-0 place-items-center rounded-full bg-warning/15 text-warning-foreground"
    >
      <TriangleAlert />
    </span>
  );
  const look = 'flex gap-3 rounded-lg bg-warning-surface p-3';
  // The compact form is a wrapping row with the role status, which screen readers announce
  // politely, and it cuts a long title short. The full form further down has the role alert, which
  // is announced at once, and lets its text wrap.
  if (compact)
    return (
      <div
        role="status"
        data-slot="not-ready-notice"
        className={cn(look, 'flex-wrap items-center gap-y-2 py-2', className)}
      >
        {mark}
        <span className="min-w-40 flex-1 truncate font-medium" title={body}>
          {title}
          {body && <span className="sr-only"> {body}</span>}
        </span>
        {action}
      </div>
    );
  return (
    <div role="alert" data-slot="not-ready-notice" className={cn(look, className)}>
      {mark}
      <div className="grid min-w-0 flex-1 justify-items-start gap-1">
        <p className="font-medium">{title}</p>
        {body && <p className="text-muted-foreground">{body}</p>}
        {action && <div className="mt-1.5 w-full">{action}</div>}
      </div>
    </div>
  );
}

type NoticeProps = { compact?: boolean; className?: string };

/** Says that nothing can speak, with the one press that mends it; nothing while speech works. */
export function EngineSetupNotice({ setup, compact = false, className }: SetupProps & NoticeProps) {
  const { t } = useTranslation();
  // The key turns from 'false' to 'true' when a download replaces the button, and back when the
  // download goes. The result is spread onto the element that holds both. As a hook this has to
  // run before the early return below, or the order of hooks would change between renders.
  const controls = useFocusOnSuccessor(String(setup.install !== undefined));
  // The whole notice goes as soon as speech is no longer blocked, and any download progress inside
  // it goes too.
  if (!setup.blocked) return null;
  return (
    <NotReadyNotice
      title={t('engines.none_ready_title')}
      body={joinSentences([setup.reason, t('engines.none_ready_body')])}
      compact={compact}
      className={className}
      action={
        <div className={cn('flex flex-wrap gap-2', compact && setup.install && 'min-w-48 basis-full')} {...controls}>
          {setup.install ? (
            <EngineSetupProgress setup={setup} className="basis-full" />
          ) : (
            <EngineSetupButton setup={setup} />
          )}
          <ReadyEngine />
        </div>
      }
    />
  );
}

/** The same for a page without a composer. */
export function EngineNotice({ operation = 'tts', ...props }: NoticeProps & { operation?: SpeechWork }) {
  // Only 'clone' has a readiness check of its own. Each other operation is checked as 'tts' and
  // differs just in the text sent to the repair agent.
  return <EngineSetupNotice setup={useEngineSetup(operation)} {...props} />;
}
