/*
 * Lays out a grid of cells for a running share: one for each LAN address with its link actions and
 * QR code, and one for the PIN. It reads everything from the `state` passed in and asks the
 * backend for nothing. The copied link and the QR code both come from `shareLink`, so they lead to
 * the same place.
 */
import { ShieldCheck } from 'lucide-react';
import { QrCode } from '#page/components/qr-code.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ShareState } from '#shared/wire/sharing.ts';
import { LinkActions } from './link-actions.tsx';
import { shareLink } from './share-state.ts';

/** Hairlines between the cells, however many stand in a row. */
const cell = '-me-px -mb-px grid min-w-0 content-start gap-3 border-e border-b px-4 py-3';

/** The ways in, to scan, to copy or to type. */
export function ShareCards({ state }: { state: ShareState }) {
  const { t } = useTranslation();
  // Port and PIN can be null. The QR code waits for both, since a code without the PIN would open
  // a page that still asks for it; the PIN's own cell needs only the PIN.
  const { lan_addresses: addresses, share_port: port, pin } = state;
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(14rem,100%),1fr))] overflow-hidden">
      {addresses.length === 0 && <p className={cell}>{t('network.no_interface')}</p>}
      {addresses.map((address) => (
        <div key={address} className={cell}>
          <div className="flex items-center">
            <bdi className="min-w-0 flex-1 truncate font-mono">{`${address}:${port}`}</bdi>
            <LinkActions
              url={shareLink(address, state)}
              copyLabel={t('network.copy_link')}
              openLabel={t('network.open_in_browser')}
            />
          </div>
          {pin && port && <QrCode value={shareLink(address, state)} label={t('network.qr_alt', { ip: address })} />}
        </div>
      ))}
      {pin && (
        <div className={cell}>
          <span className="flex h-7 items-center gap-1.5 text-muted-foreground">
            <ShieldCheck aria-hidden />
            {t('network.pin')}
          </span>
          <bdi className="font-mono text-xl font-semibold tracking-[0.2em] select-all">{pin}</bdi>
        </div>
      )}
    </div>
  );
}
