import { ArrowLeft, ArrowRight, ChevronDown, ExternalLink, Globe, RotateCw, X } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState, type MouseEvent } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
import { browserUrl } from '#shared/utils/browser-url.ts';
import type { InstalledBrowser, SiteBrowserState } from '#shared/wire/desktop.ts';
import { placeDialog } from './place-dialog.ts';

const UNKNOWN = { url: '', title: '', loading: true, canGoBack: false, canGoForward: false, error: false };
const BROWSERS = 'external-browsers';
const REGION = '[data-slot="workspace-content"]';

type View = Omit<SiteBrowserState, 'error'> & { error: unknown };

function useSite(onFailure: () => void) {
  const [view, setView] = useState<View>(UNKNOWN);
  const [browsers, setBrowsers] = useState<InstalledBrowser[]>([]);
  const fail = useRef(onFailure);
  useEffect(() => {
    const browser = getBridge()?.browser;
    if (!browser) {
      fail.current();
      return;
    }
    let known = false;
    let shown = true;
    const stop = browser.onState((state) => {
      known = true;
      if (state) setView(state);
    });
    browser.state().then(
      (state) => shown && !known && state && setView(state),
      () => shown && fail.current(),
    );
    browser.installed().then(
      (list) => shown && setBrowsers(list),
      // The default browser is there in any case.
      () => undefined,
    );
    return () => {
      shown = false;
      stop();
    };
  }, []);
  return { view, browsers };
}

/** The controls around a website that the host lays over the window: the page itself never gets to it. */
export function SiteBrowserPage({ anchor = null }: { anchor?: Element | null }) {
  const { t } = useTranslation();
  const [failed, setFailed] = useState(false);
  const [listed, setListed] = useState(false);
  const { view, browsers } = useSite(() => setFailed(true));
  const dialog = useRef<HTMLDialogElement>(null);
  const viewport = useRef<HTMLDivElement>(null);
  const hasFailed = failed || Boolean(view.error);
  const site = getBridge()?.browser;

  const act = (action: () => Promise<void> | undefined) => {
    setFailed(false);
    // A refused address throws at once.
    const run = async () => action();
    run().catch(() => setFailed(true));
  };
  const close = () => act(() => site?.close());
  const onBackdrop = (event: MouseEvent<HTMLDialogElement>) => {
    const { left, right, top, bottom } = event.currentTarget.getBoundingClientRect();
    const { clientX: x, clientY: y } = event;
    if (event.target === event.currentTarget && (x < left || x > right || y < top || y > bottom)) close();
  };

  useLayoutEffect(() => {
    const [box, room] = [dialog.current, viewport.current];
    const browser = getBridge()?.browser;
    if (!browser || !box || !room) return;
    if (!box.open) box.showModal();
    const region = anchor?.closest(REGION) ?? document.querySelector(REGION);
    let placed = true;
    const place = () => {
      const area = region?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
      const target = anchor?.isConnected ? anchor.getBoundingClientRect() : undefined;
      const { x, y, width, height } = placeDialog(area, target, window);
      Object.assign(box.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
      const { x: left, y: top, width: wide, height: high } = room.getBoundingClientRect();
      browser.bounds({ x: left, y: top, width: wide, height: high }).catch(() => placed && setFailed(true));
    };
    place();
    const sizes = new ResizeObserver(place);
    for (const element of [room, region, anchor]) if (element) sizes.observe(element);
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('resize', place, { signal });
    document.addEventListener('scroll', place, { signal, capture: true });
    return () => {
      placed = false;
      sizes.disconnect();
      listening.abort();
    };
  }, [anchor, listed, browsers.length, hasFailed]);

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions, jsx-a11y/click-events-have-key-events -- Escape does the same
    <dialog
      ref={dialog}
      aria-label={t('siteBrowser.preview')}
      className="fixed m-0 flex max-h-none max-w-none flex-col overflow-hidden rounded-lg border bg-popover text-foreground shadow-lg backdrop:bg-background/60"
      onCancel={(event) => {
        event.preventDefault();
        close();
      }}
      onClick={onBackdrop}
    >
      <div className="flex h-10 shrink-0 items-center gap-2 px-2">
        {/* oxlint-disable-next-line jsx-a11y/no-autofocus -- of what opens, the way back comes first */}
        <Button variant="ghost" size="sm" autoFocus onClick={close}>
          <X aria-hidden />
          {t('siteBrowser.return_studio')}
        </Button>
        <Globe aria-hidden className="size-[15px] shrink-0 text-icon-muted" />
        <span dir="auto" className="min-w-0 flex-1 truncate text-page-start">
          {view.title || t('app.name')}
        </span>
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={listed}
          aria-controls={BROWSERS}
          onClick={() => setListed(!listed)}
        >
          <ExternalLink aria-hidden />
          {t('siteBrowser.open_in')}
          <ChevronDown aria-hidden />
        </Button>
      </div>
      <div className="flex h-10 shrink-0 items-center gap-1 px-2">
        <IconTool
          label={t('siteBrowser.back')}
          disabled={!view.canGoBack}
          onClick={() => act(() => site?.command('back'))}
        >
          <ArrowLeft className="turns" />
        </IconTool>
        <IconTool
          label={t('siteBrowser.forward')}
          disabled={!view.canGoForward}
          onClick={() => act(() => site?.command('forward'))}
        >
          <ArrowRight className="turns" />
        </IconTool>
        <IconTool
          label={t(view.loading ? 'siteBrowser.stop' : 'siteBrowser.reload')}
          onClick={() => act(() => site?.command(view.loading ? 'stop' : 'reload'))}
        >
          {view.loading ? <X /> : <RotateCw />}
        </IconTool>
        <Address url={view.url} onGo={(address) => act(() => site?.navigate(browserUrl(address)))} />
      </div>
      {listed && (
        <div
          id={BROWSERS}
          role="group"
          aria-label={t('siteBrowser.open_in')}
          className="flex shrink-0 flex-wrap gap-2 px-3 py-2"
        >
          {[{ id: 'default', name: t('siteBrowser.default_browser') }, ...browsers].map(({ id, name }) => (
            <Button key={id} variant="outline" size="sm" onClick={() => act(() => site?.openExternal(id))}>
              <ExternalLink aria-hidden />
              {name}
            </Button>
          ))}
        </div>
      )}
      {hasFailed && <Callout tone="error" className="mx-2 mb-2 shrink-0" title={t('siteBrowser.failed')} />}
      <div
        aria-hidden
        data-loading={view.loading}
        className="h-0.5 shrink-0 bg-border data-[loading=true]:animate-pulse data-[loading=true]:bg-primary"
      />
      <div ref={viewport} className="min-h-0 flex-1" />
    </dialog>
  );
}

/** Follows the website: what was typed and not sent goes with the next page. */
function Address({ url, onGo }: { url: string; onGo: (address: string) => void }) {
  const { t } = useTranslation();
  const [address, setAddress] = useStatePer(url, url);
  return (
    <form
      className="min-w-0 flex-1"
      onSubmit={(event) => {
        event.preventDefault();
        onGo(address);
      }}
    >
      <Input
        dir="ltr"
        aria-label={t('siteBrowser.address')}
        autoComplete="off"
        autoCapitalize="off"
        spellCheck={false}
        value={address}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onChange={({ currentTarget }) => setAddress(currentTarget.value)}
      />
    </form>
  );
}
