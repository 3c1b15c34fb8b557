/*
 * Shows the result of the sharing check: the host and port listened on, then each address with a
 * mark for whether it answers. The data comes from `useShareCheck`, whose query also corrects the
 * addresses in the cached sharing state, so the button here can change what other components show.
 * Before an answer, or with sharing off, only the general heading, the button and the firewall
 * hint remain.
 */
import { Check, RefreshCw, TriangleAlert } from 'lucide-react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useShareCheck } from './share-state.ts';

/** Whether the studio answers where other devices look for it, and what to do when it doesn't. */
export function SelfCheck() {
  const { t } = useTranslation();
  // `data` keeps the last answer during a refetch, so the list stays in place while the icon turns
  // and the button is held.
  const { data: check, isFetching, refetch } = useShareCheck();
  return (
    <div data-testid="sharing-self-check" className="grid gap-1.5 px-4 py-3">
      <div className="flex items-center justify-between gap-4">
        <span className="font-medium">
          {check?.enabled
            ? t('network.listening_on', { host: check.bind_host, port: check.share_port })
            : t('network.self_check')}
        </span>
        <IconTool label={t('network.recheck')} disabled={isFetching} onClick={() => void refetch()}>
          <RefreshCw className={cn(isFetching && 'animate-spin motion-reduce:animate-none')} />
        </IconTool>
      </div>
      {check?.enabled && check.addresses.length > 0 && (
        <ul className="flex flex-wrap gap-x-5 gap-y-1">
          {check.addresses.map(({ address, listening }) => (
            <li key={address} className="flex items-center gap-1.5 font-mono text-xs">
              {listening ? <Check className="text-success" /> : <TriangleAlert className="text-warning-foreground" />}
              <bdi>{address}</bdi>
              <span className="sr-only">{t(listening ? 'network.address_ok' : 'network.address_down')}</span>
            </li>
          ))}
        </ul>
      )}
      <p className="text-xs text-muted-foreground">{t('network.firewall_hint')}</p>
    </div>
  );
}
