import { EngineLanguagePicker } from '#page/components/languages/engine-language-picker.tsx';

/** The language of the next take. Where there is little room its name is cut before what the buttons say. */
export function ComposerLanguage() {
  return (
    <EngineLanguagePicker className="-ms-2.5 h-9 gap-2 border-transparent *:[span]:max-w-[clamp(3.625rem,100cqi-33rem,10rem)]" />
  );
}
