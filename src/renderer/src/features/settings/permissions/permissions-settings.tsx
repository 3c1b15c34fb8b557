/*
 * Shows the state of each system permission as a badge, with a way to ask again and, where it
 * helps, a button to the system's settings. All data and actions come from usePermissions. Where
 * that hook has no bridge to ask, isKnown is false: a note takes the place of the recheck button.
 */
import { CircleAlert, CircleCheck, Keyboard, Lock, Mic, RefreshCw } from 'lucide-react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { usePermissions } from './use-permissions.ts';

/**
 * The keys must match the kinds listed in the component, which looks its icons up here.
 */
const ICONS = { microphone: Mic, accessibility: Keyboard };

/** What the operating system lets the application use, and the way to its settings. */
export function PermissionsSettings() {
  const { t } = useTranslation();
  const { isKnown, state, failure, busy, check, openSettings, dismissFailure } = usePermissions();
  // The accessibility row is for macOS alone. While the state is unknown this yields just the
  // microphone, but no rows are drawn until it arrives.
  const kinds = state?.platform === 'darwin' ? (['microphone', 'accessibility'] as const) : (['microphone'] as const);
  return (
    <SettingsSection title={t('permissions.title')} icon={<Lock />}>
      <SettingsRow
        id="permissions-overview"
        title={t('permissions.title')}
        titleHidden
        description={t('permissions.desc')}
      >
        {isKnown && (
          <Button variant="outline" disabled={busy} onClick={() => void check()}>
            <RefreshCw aria-hidden className={busy ? 'animate-spin motion-reduce:animate-none' : undefined} />
            {t('setup.recheck')}
          </Button>
        )}
      </SettingsRow>
      {!isKnown && <SettingsNote>{t('permissions.web_note')}</SettingsNote>}
      {failure && (
        <div className="p-3">
          <PipelineFailure fallback={failure} onDismiss={dismissFailure} />
        </div>
      )}
      {state &&
        kinds.map((kind) => {
          // A kind without a status gets no row at all.
          const status = state[kind];
          // The button to the settings needs a denied status and a platform other than Linux. A
          // missing device matters only for the microphone's badge.
          const Icon = ICONS[kind];
          return (
            status && (
              <SettingsRow
                key={kind}
                id={`permission-${kind}`}
                title={
                  <span className="flex items-center gap-1.5">
                    <Icon aria-hidden className="size-4 text-icon-muted" />
                    {t(`permissions.${kind}`)}
                  </span>
                }
                description={t(`permissions.${kind}_why`)}
              >
                <PermissionBadge status={status} missing={kind === 'microphone' && !state.hasMicrophone} />
                {status === 'denied' && state.platform !== 'linux' && (
                  <Button variant="outline" onClick={() => void openSettings(kind)}>
                    {t('permissions.open_settings')}
                  </Button>
                )}
              </SettingsRow>
            )
          );
        })}
    </SettingsSection>
  );
}

/** `missing`: there is nothing that could be allowed. */
export function PermissionBadge({ status, missing = false }: { status: string; missing?: boolean }) {
  // The order of the checks matters: granted and denied win over missing. With no microphone
  // attached, "granted" still shows as granted, while "prompt" shows as missing.
  const { t } = useTranslation();
  if (status === 'granted')
    return (
      <Badge variant="success">
        <CircleCheck aria-hidden />
        {t('permissions.status_granted')}
      </Badge>
    );
  if (status === 'denied')
    return (
      <Badge variant="destructive">
        <CircleAlert aria-hidden />
        {t('permissions.status_denied')}
      </Badge>
    );
  // What remains is neither granted nor denied. Without missing, "prompt" has its own text and any
  // other status reads as unknown.
  return (
    <Badge variant="secondary">
      {t(
        missing
          ? 'permissions.status_missing'
          : status === 'prompt'
            ? 'permissions.status_prompt'
            : 'permissions.status_unknown',
      )}
    </Badge>
  );
}
