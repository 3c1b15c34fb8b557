interface FallbackCopy {
  wentWrong: string;
  tryAgain: string;
  couldNotStart: string;
  close: string;
  allFiles: string;
}

/** The few texts that the page can't give: it could not be loaded, or they go with a dialog of the system. */
const FALLBACK_COPY: Record<string, FallbackCopy> = {
  ar: {
    wentWrong: 'حدث خطأ ما',
    tryAgain: 'حاول مرة أخرى',
    couldNotStart: 'تعذّر تشغيل Ondrelle',
    close: 'إغلاق',
    allFiles: 'كل الملفات',
  },
  de: {
    wentWrong: 'Etwas ist schief gelaufen',
    tryAgain: 'Versuchen Sie es erneut',
    couldNotStart: 'Ondrelle konnte nicht gestartet werden',
    close: 'Schließen',
    allFiles: 'Alle Dateien',
  },
  en: {
    wentWrong: 'Something went wrong',
    tryAgain: 'Try again',
    couldNotStart: 'Ondrelle could not start',
    close: 'Close',
    allFiles: 'All files',
  },
  es: {
    wentWrong: 'algo salió mal',
    tryAgain: 'Inténtalo de nuevo',
    couldNotStart: 'No se pudo iniciar Ondrelle',
    close: 'Cerrar',
    allFiles: 'Todos los archivos',
  },
  fr: {
    wentWrong: "Quelque chose s'est mal passé",
    tryAgain: 'Réessayez',
    couldNotStart: 'Ondrelle n’a pas pu démarrer',
    close: 'Fermer',
    allFiles: 'Tous les fichiers',
  },
  gl: {
    wentWrong: 'Erro',
    tryAgain: 'Téntao de novo',
    couldNotStart: 'Non se puido iniciar Ondrelle',
    close: 'Pechar',
    allFiles: 'Todos os ficheiros',
  },
  hi: {
    wentWrong: 'कुछ ग़लत हो गया',
    tryAgain: 'पुनः प्रयास करें',
    couldNotStart: 'Ondrelle शुरू नहीं हो सका',
    close: 'बंद करें',
    allFiles: 'सभी फ़ाइलें',
  },
  id: {
    wentWrong: 'Ada yang tidak beres',
    tryAgain: 'Coba lagi',
    couldNotStart: 'Ondrelle tidak dapat dimulai',
    close: 'Tutup',
    allFiles: 'Semua file',
  },
  it: {
    wentWrong: 'Qualcosa è andato storto',
    tryAgain: 'Riprova',
    couldNotStart: 'Impossibile avviare Ondrelle',
    close: 'Chiudi',
    allFiles: 'Tutti i file',
  },
  ja: {
    wentWrong: '何か問題が発生しました',
    tryAgain: 'もう一度試してください',
    couldNotStart: 'Ondrelle を起動できませんでした',
    close: '閉じる',
    allFiles: 'すべてのファイル',
  },
  ko: {
    wentWrong: '문제가 발생했습니다.',
    tryAgain: '다시 시도하세요',
    couldNotStart: 'Ondrelle을 시작하지 못했습니다',
    close: '닫기',
    allFiles: '모든 파일',
  },
  nl: {
    wentWrong: 'Er is iets misgegaan',
    tryAgain: 'Probeer het opnieuw',
    couldNotStart: 'Ondrelle kon niet worden gestart',
    close: 'Sluiten',
    allFiles: 'Alle bestanden',
  },
  pl: {
    wentWrong: 'Coś poszło nie tak',
    tryAgain: 'Spróbuj ponownie',
    couldNotStart: 'Nie udało się uruchomić Ondrelle',
    close: 'Zamknij',
    allFiles: 'Wszystkie pliki',
  },
  pt: {
    wentWrong: 'Algo deu errado',
    tryAgain: 'Tente novamente',
    couldNotStart: 'Não foi possível iniciar o Ondrelle',
    close: 'Fechar',
    allFiles: 'Todos os arquivos',
  },
  ru: {
    wentWrong: 'Что-то пошло не так',
    tryAgain: 'Попробуйте еще раз',
    couldNotStart: 'Не удалось запустить Ondrelle',
    close: 'Закрыть',
    allFiles: 'Все файлы',
  },
  sv: {
    wentWrong: 'Något gick fel',
    tryAgain: 'Försök igen',
    couldNotStart: 'Ondrelle kunde inte starta',
    close: 'Stäng',
    allFiles: 'Alla filer',
  },
  th: {
    wentWrong: 'มีบางอย่างผิดพลาด',
    tryAgain: 'ลองอีกครั้ง',
    couldNotStart: 'ไม่สามารถเริ่ม Ondrelle ได้',
    close: 'ปิด',
    allFiles: 'ไฟล์ทั้งหมด',
  },
  tr: {
    wentWrong: 'Bir şeyler ters gitti',
    tryAgain: 'Tekrar dene',
    couldNotStart: 'Ondrelle başlatılamadı',
    close: 'Kapat',
    allFiles: 'Tüm dosyalar',
  },
  uk: {
    wentWrong: 'Щось пішло не так',
    tryAgain: 'Спробуйте знову',
    couldNotStart: 'Не вдалося запустити Ondrelle',
    close: 'Закрити',
    allFiles: 'Усі файли',
  },
  vi: {
    wentWrong: 'Đã xảy ra lỗi',
    tryAgain: 'Thử lại',
    couldNotStart: 'Không thể khởi động Ondrelle',
    close: 'Đóng',
    allFiles: 'Tất cả tệp',
  },
  'zh-CN': {
    wentWrong: '出现了问题',
    tryAgain: '再试一次',
    couldNotStart: '无法启动 Ondrelle',
    close: '关闭',
    allFiles: '所有文件',
  },
  'zh-TW': {
    wentWrong: '出了點問題',
    tryAgain: '再試一次',
    couldNotStart: '無法啟動 Ondrelle',
    close: '關閉',
    allFiles: '所有檔案',
  },
};

function fallbackLocale(locale: string): string {
  const wanted = locale.replace('_', '-').toLowerCase();
  if (wanted.startsWith('zh')) return /hant|tw|hk|mo/.test(wanted) ? 'zh-TW' : 'zh-CN';
  const language = wanted.split('-', 1)[0] ?? '';
  return language in FALLBACK_COPY ? language : 'en';
}

/** With the language that they are in. */
export function fallbackCopy(locale: string): FallbackCopy & { language: string } {
  const language = fallbackLocale(locale);
  return { language, ...FALLBACK_COPY[language]! };
}
