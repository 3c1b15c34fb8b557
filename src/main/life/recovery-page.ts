/** Never loaded: going there asks for the cache repair. */
export const BLANK_CACHE_REPAIR_URL = 'app://ondrelle/__renderer-cache-repair';

/** Built in, since the page's own texts are what could not be loaded. Title and button. */
const FALLBACK_COPY: Record<string, readonly [title: string, button: string]> = {
  ar: ['حدث خطأ ما', 'حاول مرة أخرى'],
  de: ['Etwas ist schief gelaufen', 'Versuchen Sie es erneut'],
  en: ['Something went wrong', 'Try again'],
  es: ['algo salió mal', 'Inténtalo de nuevo'],
  fr: ["Quelque chose s'est mal passé", 'Réessayez'],
  gl: ['Erro', 'Téntao de novo'],
  hi: ['कुछ ग़लत हो गया', 'पुनः प्रयास करें'],
  id: ['Ada yang tidak beres', 'Coba lagi'],
  it: ['Qualcosa è andato storto', 'Riprova'],
  ja: ['何か問題が発生しました', 'もう一度試してください'],
  ko: ['문제가 발생했습니다.', '다시 시도하세요'],
  nl: ['Er is iets misgegaan', 'Probeer het opnieuw'],
  pl: ['Coś poszło nie tak', 'Spróbuj ponownie'],
  pt: ['Algo deu errado', 'Tente novamente'],
  ru: ['Что-то пошло не так', 'Попробуйте еще раз'],
  sv: ['Något gick fel', 'Försök igen'],
  th: ['มีบางอย่างผิดพลาด', 'ลองอีกครั้ง'],
  tr: ['Bir şeyler ters gitti', 'Tekrar dene'],
  uk: ['Щось пішло не так', 'Спробуйте знову'],
  vi: ['Đã xảy ra lỗi', 'Thử lại'],
  'zh-CN': ['出现了问题', '再试一次'],
  'zh-TW': ['出了點問題', '再試一次'],
};

export function fallbackLocale(locale: string): string {
  const wanted = locale.replace('_', '-').toLowerCase();
  if (wanted.startsWith('zh')) return /hant|tw|hk|mo/.test(wanted) ? 'zh-TW' : 'zh-CN';
  const language = wanted.split('-', 1)[0] ?? '';
  return language in FALLBACK_COPY ? language : 'en';
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };
export const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (character) => ENTITIES[character]!);

/**
 * A page that needs nothing but this address. `repairUrl` is the repair address as the page itself can reach it.
 */
export function blankFallbackUrl(locale: string, repairUrl: string): string {
  const language = fallbackLocale(locale);
  const [title, button] = FALLBACK_COPY[language]!;
  const direction = language === 'ar' ? 'rtl' : 'ltr';
  const repair = escapeHtml(JSON.stringify(repairUrl));
  const html = `<!doctype html>
<html lang="${escapeHtml(language)}" dir="${direction}">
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
  <h1>${escapeHtml(title)}</h1>
  <button autofocus onclick="location.replace(${repair})">${escapeHtml(button)}</button>
</main>
</html>`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;
}
