import 'rapidoc';
import type { RapiDocElement } from 'rapidoc';
import type {} from 'rapidoc/react';
import { useEffect, useRef, type MouseEvent } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { absoluteApiBase } from '#page/lib/api/urls.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { toast } from '#page/lib/toast.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import './api-reference.css';

/** Links of a description would lead the studio's own page away. */
function openOutside(event: MouseEvent): void {
  const link = event.nativeEvent.composedPath().find((part) => part instanceof HTMLAnchorElement);
  if (!link) return;
  event.preventDefault();
  event.stopPropagation();
  if (link.origin !== location.origin)
    void openWebLink(link.href).catch((failure: unknown) => toast.error(describeError(failure)));
}

/** What is tried goes the way of the page's own requests, on which the host adds what authorization is needed. */
function goOwnWay({ detail }: CustomEvent<{ request: { url: string } }>, server: string): void {
  const { request } = detail;
  if (request.url.startsWith(server)) request.url = absoluteApiBase() + request.url.slice(server.length);
}

/** The viewer names none of the fields in which a request is written. */
function nameFields(request: ShadowRoot): void {
  for (const field of request.querySelectorAll<HTMLElement>('input, textarea, select'))
    if (!field.ariaLabel) field.ariaLabel = field.dataset['pname'] ?? 'Request body';
}

/** An interactive reference of what a backend can do. */
export default function ApiReferenceViewer({ spec, server }: { spec: Record<string, unknown>; server: string }) {
  const { t } = useTranslation();
  const { theme } = useTheme();
  const viewer = useRef<RapiDocElement>(null);
  const title = t('openapi.title');
  const introduced = isRecord(spec['info']) && Boolean(spec['info']['description']);

  // The viewer writes into what it is given.
  useEffect(() => void viewer.current!.loadSpec(structuredClone(spec)), [spec]);

  useEffect(() => {
    const element = viewer.current!;
    const listen = (event: CustomEvent) => goOwnWay(event, server);
    element.addEventListener('before-try', listen);
    return () => element.removeEventListener('before-try', listen);
  }, [server]);

  useEffect(() => {
    const root = viewer.current!.shadowRoot!;
    // The studio has a main part already.
    const label = () => {
      for (const main of root.querySelectorAll('main')) {
        main.setAttribute('role', 'region');
        main.setAttribute('aria-label', title);
      }
      for (const { shadowRoot } of root.querySelectorAll('api-request')) {
        if (!shadowRoot) continue;
        nameFields(shadowRoot);
        watch.observe(shadowRoot, { childList: true, subtree: true });
      }
    };
    const watch = new MutationObserver(label);
    watch.observe(root, { childList: true, subtree: true });
    label();
    return () => watch.disconnect();
  }, [title]);

  return (
    <div data-slot="api-reference" className="contents" onClickCapture={openOutside}>
      <rapi-doc
        ref={viewer}
        color-scheme={theme}
        scale="sm"
        // Drawn all at once, a few hundred operations would hold the studio up for seconds.
        render-style="focused"
        show-info={introduced ? 'true' : 'false'}
        update-route="false"
        show-header="false"
        show-method-in-nav-bar="as-colored-text"
        allow-authentication="false"
        allow-server-selection="false"
        allow-spec-file-download="false"
        allow-advanced-search="false"
      />
    </div>
  );
}
