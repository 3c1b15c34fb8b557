import { escapeUTF8 } from 'entities/escape';
import { fallbackCopy } from './fallback-copy.ts';

/** Never loaded: going there asks for the cache repair. */
export const BLANK_CACHE_REPAIR_URL = 'app://ondrelle/__renderer-cache-repair';

/**
 * A page that needs nothing but this address. `repairUrl` is the repair address as the page itself can reach it.
 */
export function blankFallbackUrl(locale: string, repairUrl: string): string {
  const { language, wentWrong, tryAgain } = fallbackCopy(locale);
  const direction = language === 'ar' ? 'rtl' : 'ltr';
  // JSON.stringify makes a script string with its quotes, and the escaping turns each `"` into
  // `&quot;`, which would otherwise end the onclick attribute. The browser decodes it before it
  // runs the script.
  const repair = escapeUTF8(JSON.stringify(repairUrl));
  const html = `<!doctype html>
<html lang="${escapeUTF8(language)}" dir="${direction}">
<meta charset="utf-8">
<title>Ondrelle</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #0a0a0a; color: #f5f5f5;
    font: 0.9375rem/1.5 system-ui, sans-serif }
  main { padding: 2.5rem 3rem; text-align: center; background: #131313; border: 1px solid #2a2a2a; border-radius: 0.75rem }
  div { font-size: 2.5rem; line-height: 1; color: #969696 }
  h1 { margin: 1rem 0 1.5rem; font-size: 1.25rem; font-weight: 600 }
  button { padding: 0.5rem 1rem; font: inherit; font-weight: 500; color: #fff; background: #3268ef; border: 0;
    border-radius: 0.5rem; cursor: pointer }
  button:hover { background: #2a59d0 }
  button:focus-visible { outline: 2px solid #3268ef; outline-offset: 2px }
</style>
<main>
  <div aria-hidden="true">⌁</div>
  <h1>${escapeUTF8(wentWrong)}</h1>
  <button autofocus onclick="location.replace(${repair})">${escapeUTF8(tryAgain)}</button>
</main>
</html>`;
  // Unencoded, the first `#` of a colour would begin the fragment and cut the page off there;
  // `#0a0a0a` becomes `%230a0a0a`.
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;
}
