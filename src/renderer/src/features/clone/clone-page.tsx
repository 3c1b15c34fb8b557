import { BackendStatusLine } from '#page/app/backend-status.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';

export function ClonePage() {
  const { t } = useTranslation();
  return (
    <>
      <WorkspaceHeader>
        <h1>{t('nav.clone')}</h1>
      </WorkspaceHeader>
      <div className="mx-auto w-full max-w-176 px-6 py-8">
        <BackendStatusLine />
      </div>
    </>
  );
}
