import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { INSTALL_NEXT_STEP, installProblem, installRecovery } from '#page/lib/models/install-view.ts';
import { RecoveryButton } from './recovery-button.tsx';

interface PackageFailureProps {
  detail?: string | undefined;
  /** The backend's word for the cause. */
  topic?: string | null | undefined;
  onDismiss?: (() => void) | undefined;
}

/** Why an engine's package could not be installed, and what helps: the same as for a model. */
export function PackageFailure({ detail, topic, onDismiss }: PackageFailureProps) {
  const { t } = useTranslation();
  const problem = installProblem(topic);
  return (
    <SettingsActionError
      title={t(problem ? INSTALL_NEXT_STEP[problem] : 'modelMaintenance.failed')}
      detail={detail}
      action={<RecoveryButton recovery={installRecovery(topic)} />}
      {...(onDismiss && { onDismiss })}
      className="w-full"
    />
  );
}
