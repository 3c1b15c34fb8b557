import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';

interface IntegrationColumnsProps {
  main: ReactNode;
  /** What matters while setting up: in a narrow window it goes before the main column. */
  railTop?: ReactNode;
  railBottom: ReactNode;
}

/** The body of an integration's page: what there is to do, and a rail with its state and details. */
export function IntegrationColumns({ main, railTop, railBottom }: IntegrationColumnsProps) {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-x-12 gap-y-8 pb-8 @min-[60rem]:grid-cols-[minmax(0,48rem)_minmax(0,1fr)]">
      <div className="order-2 min-w-0">{main}</div>
      <aside
        aria-label={t('integrationCatalog.railLabel')}
        className="contents @min-[60rem]:order-3 @min-[60rem]:grid @min-[60rem]:content-start @min-[60rem]:gap-8"
      >
        {railTop && <div className="order-1 grid content-start gap-8">{railTop}</div>}
        <div className="order-3 grid content-start gap-8">{railBottom}</div>
      </aside>
    </div>
  );
}
