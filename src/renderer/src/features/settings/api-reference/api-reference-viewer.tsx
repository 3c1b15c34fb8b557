import { ApiReferenceReact } from '@scalar/api-reference-react';
import '@scalar/api-reference-react/style.css';
import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import './api-reference.css';

/** An interactive reference of what a backend can do. */
export default function ApiReferenceViewer({ spec }: { spec: Record<string, unknown> }) {
  const { t } = useTranslation();
  const { theme } = useTheme();
  const root = useRef<HTMLDivElement>(null);
  const title = t('openapi.title');

  useEffect(() => {
    const element = root.current!;
    // The studio has a main part already.
    const label = () => {
      for (const main of element.querySelectorAll('main, [role=main]')) {
        main.setAttribute('role', 'region');
        main.setAttribute('aria-label', title);
      }
    };
    label();
    const watch = new MutationObserver(label);
    watch.observe(element, { childList: true, subtree: true });
    return () => watch.disconnect();
  }, [title]);

  const configuration = useMemo(
    () => ({
      content: spec,
      withDefaultFonts: false,
      proxyUrl: '',
      darkMode: theme === 'dark',
      forceDarkModeState: theme,
      hideDarkModeToggle: true,
      hideClientButton: true,
      agent: { disabled: true },
      mcp: { disabled: true },
      showDeveloperTools: 'never' as const,
      documentDownloadType: 'none' as const,
      telemetry: false,
      pathRouting: { basePath: '/api-reference' },
    }),
    [spec, theme],
  );
  return (
    <div ref={root} data-slot="api-reference" className="contents">
      <ApiReferenceReact configuration={configuration} />
    </div>
  );
}
