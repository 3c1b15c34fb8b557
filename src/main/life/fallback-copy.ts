/*
 * Gives the few texts the host needs without the page, in the language closest to the one asked
 * for. A caller passes a locale to `fallbackCopy`, which matches it against the keys of a constant
 * table and hands back that language's texts together with the key that was chosen. Everything is
 * held in memory, so nothing has to be read or loaded while a failure is being reported.
 * `tellWhyNotStarted` depends on this: it asks with the shell's locale and fills in the `{{path}}`
 * placeholders itself, because the texts come out of here as they are written in the table.
 */
import { matchLocale } from '#shared/utils/match-locale.ts';

/**
 * Each field is required, so the compiler refuses a language that lacks one. That matters because
 * the fallback to English works for a whole language and not for a single text: a field left out
 * would reach the caller as undefined. A new text therefore has to be added to every entry of the
 * table at once.
 */
interface FallbackCopy {
  /**
   * Taken as it stands, without a placeholder. Its form differs between languages: Galician has
   * the single word "Erro", while the Korean sentence brings its own full stop, which a caller
   * adding punctuation would double.
   */
  wentWrong: string;
  /**
   * A short request without a placeholder or closing full stop, so it can stand alone as a label.
   */
  tryAgain: string;
  /**
   * `tellWhyNotStarted` uses it twice, as the title of the notice and as its main message; the
   * actual reason goes below it as the detail. It therefore has to make sense without naming a
   * cause.
   */
  couldNotStart: string;
  /**
   * The detail shown for an error whose code is `NO_BROWSER`. It has no placeholder and is shown
   * unchanged, so the remedy has to be in the text itself. The command in brackets is something to
   * type and stays the same in every language; only the words around it are translated.
   */
  noBrowser: string;
  /**
   * The detail for the code `BROWSER_FAILED`. Here `{{path}}` is the path that the error carries,
   * or nothing if it has none. The caller replaces only the first occurrence, so a translation
   * must contain the placeholder exactly once and spelled the same way. It stands at the end of
   * the sentence in each language, since the caller puts a blank line and the error's cause after
   * it. The replacement is done for every failed start, even one with another code, so the text
   * must be there in any case.
   */
  browserFailed: string;
  /** `{{path}}` is the application's own folder. */
  diskProtected: string;
  /**
   * The label of the only button in the start-up notice. Being at index 0, it is both the preset
   * answer and the one that cancels, so the notice needs no further text for its buttons.
   */
  close: string;
  /**
   * The wider counterpart of `fittingFiles`; the two should stay clearly distinct in a
   * translation.
   */
  allFiles: string;
  /**
   * Says "supported" without naming any file types, so the text holds whichever types are meant.
   */
  fittingFiles: string;
}

/** The few texts that the page can't give: it could not be loaded, or they go with a dialog of the system. */
const FALLBACK_COPY: Record<string, FallbackCopy> = {
  ar: {
    wentWrong: 'حدث خطأ ما',
    tryAgain: 'حاول مرة أخرى',
    couldNotStart: 'تعذّر تشغيل Ondrelle',
    noBrowser: 'لم يُعثر على متصفح من عائلة Chromium. ثبّت واحدًا (في Debian: apt-get install chromium).',
    browserFailed: 'المتصفح الذي يعرض Ondrelle لا يعمل: {{path}}',
    diskProtected: 'لا يمكن تغيير {{path}}: قرصه محمي من الكتابة.',
    close: 'إغلاق',
    allFiles: 'كل الملفات',
    fittingFiles: 'الملفات المدعومة',
  },
  de: {
    wentWrong: 'Etwas ist schief gelaufen',
    tryAgain: 'Versuchen Sie es erneut',
    couldNotStart: 'Ondrelle konnte nicht gestartet werden',
    noBrowser:
      'Es wurde kein Browser der Chromium-Familie gefunden. Installieren Sie einen (unter Debian: apt-get install chromium).',
    browserFailed: 'Der Browser, der Ondrelle anzeigt, funktioniert nicht: {{path}}',
    diskProtected: '{{path}} lässt sich nicht ändern: Das Laufwerk ist schreibgeschützt.',
    close: 'Schließen',
    allFiles: 'Alle Dateien',
    fittingFiles: 'Unterstützte Dateien',
  },
  en: {
    wentWrong: 'Something went wrong',
    tryAgain: 'Try again',
    couldNotStart: 'Ondrelle could not start',
    noBrowser: 'No Chromium-family browser was found. Install one (on Debian: apt-get install chromium).',
    browserFailed: 'The browser that shows Ondrelle doesn’t work: {{path}}',
    diskProtected: '{{path}} can’t be changed: its disk is write-protected.',
    close: 'Close',
    allFiles: 'All files',
    fittingFiles: 'Supported files',
  },
  es: {
    wentWrong: 'algo salió mal',
    tryAgain: 'Inténtalo de nuevo',
    couldNotStart: 'No se pudo iniciar Ondrelle',
    noBrowser:
      'No se encontró ningún navegador de la familia Chromium. Instala uno (en Debian: apt-get install chromium).',
    browserFailed: 'El navegador que muestra Ondrelle no funciona: {{path}}',
    diskProtected: 'No se puede cambiar {{path}}: su disco está protegido contra escritura.',
    close: 'Cerrar',
    allFiles: 'Todos los archivos',
    fittingFiles: 'Archivos compatibles',
  },
  fr: {
    wentWrong: "Quelque chose s'est mal passé",
    tryAgain: 'Réessayez',
    couldNotStart: 'Ondrelle n’a pas pu démarrer',
    noBrowser:
      'Aucun navigateur de la famille Chromium n’a été trouvé. Installez-en un (sous Debian : apt-get install chromium).',
    browserFailed: 'Le navigateur qui affiche Ondrelle ne fonctionne pas : {{path}}',
    diskProtected: '{{path}} ne peut pas être modifié : son disque est protégé en écriture.',
    close: 'Fermer',
    allFiles: 'Tous les fichiers',
    fittingFiles: 'Fichiers pris en charge',
  },
  gl: {
    wentWrong: 'Erro',
    tryAgain: 'Téntao de novo',
    couldNotStart: 'Non se puido iniciar Ondrelle',
    noBrowser: 'Non se atopou ningún navegador da familia Chromium. Instala un (en Debian: apt-get install chromium).',
    browserFailed: 'O navegador que mostra Ondrelle non funciona: {{path}}',
    diskProtected: 'Non se pode cambiar {{path}}: o seu disco está protexido contra escritura.',
    close: 'Pechar',
    allFiles: 'Todos os ficheiros',
    fittingFiles: 'Ficheiros compatibles',
  },
  hi: {
    wentWrong: 'कुछ ग़लत हो गया',
    tryAgain: 'पुनः प्रयास करें',
    couldNotStart: 'Ondrelle शुरू नहीं हो सका',
    noBrowser: 'Chromium परिवार का कोई ब्राउज़र नहीं मिला। एक इंस्टॉल करें (Debian पर: apt-get install chromium)।',
    browserFailed: 'Ondrelle को दिखाने वाला ब्राउज़र काम नहीं कर रहा है: {{path}}',
    diskProtected: '{{path}} को बदला नहीं जा सकता: उसकी डिस्क पर लिखना मना है।',
    close: 'बंद करें',
    allFiles: 'सभी फ़ाइलें',
    fittingFiles: 'समर्थित फ़ाइलें',
  },
  id: {
    wentWrong: 'Ada yang tidak beres',
    tryAgain: 'Coba lagi',
    couldNotStart: 'Ondrelle tidak dapat dimulai',
    noBrowser: 'Browser keluarga Chromium tidak ditemukan. Instal salah satunya (di Debian: apt-get install chromium).',
    browserFailed: 'Browser yang menampilkan Ondrelle tidak berfungsi: {{path}}',
    diskProtected: '{{path}} tidak dapat diubah: disknya dilindungi dari penulisan.',
    close: 'Tutup',
    allFiles: 'Semua file',
    fittingFiles: 'File yang didukung',
  },
  it: {
    wentWrong: 'Qualcosa è andato storto',
    tryAgain: 'Riprova',
    couldNotStart: 'Impossibile avviare Ondrelle',
    noBrowser:
      'Non è stato trovato nessun browser della famiglia Chromium. Installane uno (su Debian: apt-get install chromium).',
    browserFailed: 'Il browser che mostra Ondrelle non funziona: {{path}}',
    diskProtected: '{{path}} non si può modificare: il suo disco è protetto da scrittura.',
    close: 'Chiudi',
    allFiles: 'Tutti i file',
    fittingFiles: 'File supportati',
  },
  ja: {
    wentWrong: '何か問題が発生しました',
    tryAgain: 'もう一度試してください',
    couldNotStart: 'Ondrelle を起動できませんでした',
    noBrowser:
      'Chromium 系のブラウザーが見つかりません。インストールしてください（Debian の場合: apt-get install chromium）。',
    browserFailed: 'Ondrelle を表示するブラウザーが動作しません: {{path}}',
    diskProtected: '{{path}} を変更できません。ディスクが書き込み禁止です。',
    close: '閉じる',
    allFiles: 'すべてのファイル',
    fittingFiles: '対応ファイル',
  },
  ko: {
    wentWrong: '문제가 발생했습니다.',
    tryAgain: '다시 시도하세요',
    couldNotStart: 'Ondrelle을 시작하지 못했습니다',
    noBrowser: 'Chromium 계열 브라우저를 찾을 수 없습니다. 하나를 설치하세요(Debian: apt-get install chromium).',
    browserFailed: 'Ondrelle을 표시하는 브라우저가 작동하지 않습니다: {{path}}',
    diskProtected: '{{path}}을(를) 바꿀 수 없습니다. 디스크가 쓰기 금지되어 있습니다.',
    close: '닫기',
    allFiles: '모든 파일',
    fittingFiles: '지원되는 파일',
  },
  nl: {
    wentWrong: 'Er is iets misgegaan',
    tryAgain: 'Probeer het opnieuw',
    couldNotStart: 'Ondrelle kon niet worden gestart',
    noBrowser:
      'Er is geen browser uit de Chromium-familie gevonden. Installeer er een (op Debian: apt-get install chromium).',
    browserFailed: 'De browser die Ondrelle toont, werkt niet: {{path}}',
    diskProtected: '{{path}} kan niet worden gewijzigd: de schijf is tegen schrijven beveiligd.',
    close: 'Sluiten',
    allFiles: 'Alle bestanden',
    fittingFiles: 'Ondersteunde bestanden',
  },
  pl: {
    wentWrong: 'Coś poszło nie tak',
    tryAgain: 'Spróbuj ponownie',
    couldNotStart: 'Nie udało się uruchomić Ondrelle',
    noBrowser:
      'Nie znaleziono przeglądarki z rodziny Chromium. Zainstaluj ją (w systemie Debian: apt-get install chromium).',
    browserFailed: 'Przeglądarka, która wyświetla Ondrelle, nie działa: {{path}}',
    diskProtected: 'Nie można zmienić {{path}}: dysk jest chroniony przed zapisem.',
    close: 'Zamknij',
    allFiles: 'Wszystkie pliki',
    fittingFiles: 'Obsługiwane pliki',
  },
  pt: {
    wentWrong: 'Algo deu errado',
    tryAgain: 'Tente novamente',
    couldNotStart: 'Não foi possível iniciar o Ondrelle',
    noBrowser: 'Nenhum navegador da família Chromium foi encontrado. Instale um (no Debian: apt-get install chromium).',
    browserFailed: 'O navegador que exibe o Ondrelle não funciona: {{path}}',
    diskProtected: 'Não é possível alterar {{path}}: o disco dele está protegido contra gravação.',
    close: 'Fechar',
    allFiles: 'Todos os arquivos',
    fittingFiles: 'Arquivos compatíveis',
  },
  ru: {
    wentWrong: 'Что-то пошло не так',
    tryAgain: 'Попробуйте еще раз',
    couldNotStart: 'Не удалось запустить Ondrelle',
    noBrowser: 'Не найден браузер семейства Chromium. Установите его (в Debian: apt-get install chromium).',
    browserFailed: 'Браузер, который показывает Ondrelle, не работает: {{path}}',
    diskProtected: '{{path}} нельзя изменить: его диск защищён от записи.',
    close: 'Закрыть',
    allFiles: 'Все файлы',
    fittingFiles: 'Поддерживаемые файлы',
  },
  sv: {
    wentWrong: 'Något gick fel',
    tryAgain: 'Försök igen',
    couldNotStart: 'Ondrelle kunde inte starta',
    noBrowser: 'Ingen webbläsare i Chromium-familjen hittades. Installera en (på Debian: apt-get install chromium).',
    browserFailed: 'Webbläsaren som visar Ondrelle fungerar inte: {{path}}',
    diskProtected: '{{path}} går inte att ändra: dess disk är skrivskyddad.',
    close: 'Stäng',
    allFiles: 'Alla filer',
    fittingFiles: 'Filer som stöds',
  },
  th: {
    wentWrong: 'มีบางอย่างผิดพลาด',
    tryAgain: 'ลองอีกครั้ง',
    couldNotStart: 'ไม่สามารถเริ่ม Ondrelle ได้',
    noBrowser: 'ไม่พบเบราว์เซอร์ในตระกูล Chromium ติดตั้งสักตัว (บน Debian: apt-get install chromium)',
    browserFailed: 'เบราว์เซอร์ที่แสดง Ondrelle ไม่ทำงาน: {{path}}',
    diskProtected: 'เปลี่ยน {{path}} ไม่ได้ เพราะดิสก์ป้องกันการเขียนไว้',
    close: 'ปิด',
    allFiles: 'ไฟล์ทั้งหมด',
    fittingFiles: 'ไฟล์ที่รองรับ',
  },
  tr: {
    wentWrong: 'Bir şeyler ters gitti',
    tryAgain: 'Tekrar dene',
    couldNotStart: 'Ondrelle başlatılamadı',
    noBrowser: 'Chromium ailesinden bir tarayıcı bulunamadı. Bir tane yükleyin (Debian’da: apt-get install chromium).',
    browserFailed: 'Ondrelle’i gösteren tarayıcı çalışmıyor: {{path}}',
    diskProtected: '{{path}} değiştirilemiyor: diski yazmaya karşı korumalı.',
    close: 'Kapat',
    allFiles: 'Tüm dosyalar',
    fittingFiles: 'Desteklenen dosyalar',
  },
  uk: {
    wentWrong: 'Щось пішло не так',
    tryAgain: 'Спробуйте знову',
    couldNotStart: 'Не вдалося запустити Ondrelle',
    noBrowser: 'Не знайдено браузера сімейства Chromium. Установіть його (у Debian: apt-get install chromium).',
    browserFailed: 'Браузер, що показує Ondrelle, не працює: {{path}}',
    diskProtected: 'Змінити {{path}} неможливо: диск захищено від запису.',
    close: 'Закрити',
    allFiles: 'Усі файли',
    fittingFiles: 'Підтримувані файли',
  },
  vi: {
    wentWrong: 'Đã xảy ra lỗi',
    tryAgain: 'Thử lại',
    couldNotStart: 'Không thể khởi động Ondrelle',
    noBrowser:
      'Không tìm thấy trình duyệt nào thuộc họ Chromium. Hãy cài đặt một trình duyệt (trên Debian: apt-get install chromium).',
    browserFailed: 'Trình duyệt hiển thị Ondrelle không hoạt động: {{path}}',
    diskProtected: 'Không thể thay đổi {{path}}: ổ đĩa của nó được chống ghi.',
    close: 'Đóng',
    allFiles: 'Tất cả tệp',
    fittingFiles: 'Tệp được hỗ trợ',
  },
  'zh-CN': {
    wentWrong: '出现了问题',
    tryAgain: '再试一次',
    couldNotStart: '无法启动 Ondrelle',
    noBrowser: '找不到 Chromium 系列的浏览器。请安装一个（在 Debian 上：apt-get install chromium）。',
    browserFailed: '显示 Ondrelle 的浏览器无法运行：{{path}}',
    diskProtected: '无法更改 {{path}}：它的磁盘有写保护。',
    close: '关闭',
    allFiles: '所有文件',
    fittingFiles: '支持的文件',
  },
  'zh-TW': {
    wentWrong: '出了點問題',
    tryAgain: '再試一次',
    couldNotStart: '無法啟動 Ondrelle',
    noBrowser: '找不到 Chromium 系列的瀏覽器。請安裝一個（在 Debian 上：apt-get install chromium）。',
    browserFailed: '顯示 Ondrelle 的瀏覽器無法運作：{{path}}',
    diskProtected: '無法變更 {{path}}：磁碟有防寫保護。',
    close: '關閉',
    allFiles: '所有檔案',
    fittingFiles: '支援的檔案',
  },
};

/** With the language that they are in. */
export function fallbackCopy(locale: string): FallbackCopy & { language: string } {
  // The candidates are the table's own keys, so a language added there can be matched without
  // keeping a second list. When `matchLocale` finds nothing, the `??` turns that into `en`; an
  // unmatched locale thus gets "Close" and the other English texts instead of an error. For that
  // reason the `en` entry must stay in the table: nothing stands behind it.
  const language = matchLocale(locale, Object.keys(FALLBACK_COPY)) ?? 'en';
  // `language` is the key that was matched and not the locale that was asked for, so it tells the
  // truth about the texts even after the fallback: an unmatched locale comes back as `en`. The `!`
  // only quiets the compiler and relies on the key being one of the table's. With any other key
  // the spread would add nothing and raise no error, leaving an object that holds `language`
  // alone. Each call builds a new object, so a caller that changes its copy leaves the table as it
  // was.
  return { language, ...FALLBACK_COPY[language]! };
}
