/*
 * Picks the farewell that is spoken when the agent has to give up on a call, and names the
 * language to speak it in. The texts are fixed, so no model is asked. The choice goes in steps:
 * the agent's newest line gives a first language, with the voice's own language to lean on; the
 * caller's newest line is then judged with that result to lean on; and the engine must speak what
 * comes out. Conversation makes sound of the words with the returned language and plays them
 * before it hangs up. Nothing is kept between calls of the function.
 */
import type { CallLine, CallSpeaker } from '#shared/wire/calls.ts';
import { type Engine, speaks } from '../engines/catalogue.ts';
import { type LanguageCode, languageOf } from '../speech/languages.ts';

/** Said when the agent can't go on. The language model may be what has failed, so nobody can translate it then. */
const APOLOGIES: Readonly<Record<LanguageCode, string>> = {
  af: 'Jammer, ek moet hierdie oproep beëindig. Totsiens.',
  am: 'ይቅርታ፣ ይህን ጥሪ ማቋረጥ አለብኝ። ደህና ይሁኑ።',
  ar: 'عذرًا، يجب أن أنهي هذه المكالمة. مع السلامة.',
  az: 'Üzr istəyirəm, bu zəngi bitirməliyəm. Sağ olun.',
  be: 'Прабачце, я мушу скончыць гэту размову. Да пабачэння.',
  bg: 'Съжалявам, трябва да приключа този разговор. Довиждане.',
  bn: 'দুঃখিত, আমাকে এই কলটি শেষ করতে হবে। বিদায়।',
  bs: 'Žao mi je, moram završiti ovaj poziv. Doviđenja.',
  ca: 'Ho sento, he d’acabar aquesta trucada. Adeu.',
  cmn: '很抱歉，我必须结束这次通话。再见。',
  cs: 'Omlouvám se, musím tento hovor ukončit. Na shledanou.',
  cy: 'Mae’n ddrwg gen i, rhaid i mi orffen yr alwad hon. Hwyl fawr.',
  da: 'Beklager, jeg er nødt til at afslutte samtalen. Farvel.',
  de: 'Es tut mir leid, ich muss dieses Gespräch beenden. Auf Wiederhören.',
  el: 'Λυπάμαι, πρέπει να τερματίσω αυτή την κλήση. Αντίο.',
  'en-us': 'I am sorry, I have to end this call. Goodbye.',
  eo: 'Pardonu, mi devas fini ĉi tiun alvokon. Ĝis revido.',
  es: 'Lo siento, tengo que terminar esta llamada. Adiós.',
  et: 'Vabandust, pean selle kõne lõpetama. Head aega.',
  eu: 'Barkatu, dei hau amaitu behar dut. Agur.',
  fa: 'متأسفم، باید این تماس را پایان دهم. خداحافظ.',
  fi: 'Anteeksi, minun on lopetettava tämä puhelu. Kuulemiin.',
  fr: 'Excusez-moi, je dois mettre fin à cet appel. Au revoir.',
  ga: 'Tá brón orm, caithfidh mé deireadh a chur leis an nglao seo. Slán.',
  gd: 'Tha mi duilich, feumaidh mi crìoch a chur air a’ ghairm seo. Mar sin leibh.',
  gu: 'માફ કરશો, મારે આ કૉલ પૂરો કરવો પડશે. આવજો.',
  haw: 'E kala mai, pono au e hoʻopau i kēia kelepona ʻana. A hui hou.',
  he: 'סליחה, עליי לסיים את השיחה. להתראות.',
  hi: 'माफ़ कीजिए, मुझे यह कॉल समाप्त करनी होगी। नमस्ते।',
  hr: 'Žao mi je, moram završiti ovaj poziv. Doviđenja.',
  ht: 'Mwen regrèt, mwen oblije fini apèl sa a. Orevwa.',
  hu: 'Sajnálom, be kell fejeznem ezt a hívást. Viszonthallásra.',
  hy: 'Ներեցեք, ես պետք է ավարտեմ այս զանգը։ Ցտեսություն։',
  id: 'Maaf, saya harus mengakhiri panggilan ini. Sampai jumpa.',
  is: 'Afsakið, ég verð að ljúka þessu símtali. Bless.',
  it: 'Mi dispiace, devo terminare questa chiamata. Arrivederci.',
  // The synthesizer knows no kanji.
  ja: 'もうしわけありません。このおでんわをきらせていただきます。しつれいします。',
  ka: 'ბოდიში, ეს ზარი უნდა დავასრულო. ნახვამდის.',
  kk: 'Кешіріңіз, бұл қоңырауды аяқтауым керек. Сау болыңыз.',
  kn: 'ಕ್ಷಮಿಸಿ, ನಾನು ಈ ಕರೆಯನ್ನು ಮುಗಿಸಬೇಕಾಗಿದೆ. ನಮಸ್ಕಾರ.',
  ko: '죄송합니다. 이 통화를 종료해야 합니다. 안녕히 계세요.',
  ku: 'Biborin, divê ez vê axaftinê biqedînim. Bi xatirê we.',
  ky: 'Кечиресиз, бул чалууну бүтүрүшүм керек. Жакшы калыңыз.',
  la: 'Ignosce mihi, hoc colloquium finire debeo. Vale.',
  lt: 'Atsiprašau, turiu baigti šį pokalbį. Viso gero.',
  lv: 'Atvainojiet, man jābeidz šī saruna. Uz redzēšanos.',
  mi: 'Aroha mai, me whakamutu e au tēnei waea. Hei konā rā.',
  mk: 'Жал ми е, морам да го завршам овој повик. Довидување.',
  ml: 'ക്ഷമിക്കണം, എനിക്ക് ഈ കോൾ അവസാനിപ്പിക്കേണ്ടതുണ്ട്. നമസ്കാരം.',
  mr: 'माफ करा, मला हा कॉल संपवावा लागेल. नमस्कार.',
  ms: 'Maaf, saya terpaksa menamatkan panggilan ini. Selamat tinggal.',
  mt: 'Jiddispjaċini, ikolli ntemm din it-telefonata. Saħħa.',
  my: 'တောင်းပန်ပါတယ်၊ ဒီဖုန်းခေါ်ဆိုမှုကို အဆုံးသတ်ရပါမယ်။ နှုတ်ဆက်ပါတယ်။',
  nb: 'Beklager, jeg må avslutte denne samtalen. Ha det bra.',
  ne: 'माफ गर्नुहोस्, मैले यो कल अन्त्य गर्नुपर्छ। नमस्ते।',
  nl: 'Het spijt me, ik moet dit gesprek beëindigen. Tot ziens.',
  pa: 'ਮਾਫ਼ ਕਰਨਾ, ਮੈਨੂੰ ਇਹ ਕਾਲ ਖ਼ਤਮ ਕਰਨੀ ਪਵੇਗੀ। ਸਤਿ ਸ੍ਰੀ ਅਕਾਲ।',
  pl: 'Przepraszam, muszę zakończyć tę rozmowę. Do usłyszenia.',
  pt: 'Desculpe, tenho de terminar esta chamada. Adeus.',
  'pt-br': 'Desculpe, preciso encerrar esta ligação. Até logo.',
  ro: 'Îmi pare rău, trebuie să închei acest apel. La revedere.',
  ru: 'Извините, мне нужно закончить этот разговор. До свидания.',
  sd: 'معاف ڪجو، مون کي هي ڪال ختم ڪرڻي پوندي. خدا حافظ.',
  si: 'සමාවෙන්න, මට මේ ඇමතුම අවසන් කරන්න වෙනවා. ආයුබෝවන්.',
  sk: 'Prepáčte, musím tento hovor ukončiť. Dovidenia.',
  sl: 'Oprostite, ta klic moram končati. Nasvidenje.',
  sq: 'Më vjen keq, duhet ta mbyll këtë telefonatë. Mirupafshim.',
  sr: 'Жао ми је, морам да завршим овај позив. Довиђења.',
  sv: 'Jag är ledsen, jag måste avsluta samtalet. Hej då.',
  sw: 'Samahani, inabidi nimalize simu hii. Kwaheri.',
  ta: 'மன்னிக்கவும், இந்த அழைப்பை நான் முடிக்க வேண்டும். வணக்கம்.',
  te: 'క్షమించండి, నేను ఈ కాల్‌ను ముగించాలి. నమస్కారం.',
  th: 'ขออภัย ต้องขอวางสายแล้ว สวัสดี',
  tr: 'Üzgünüm, bu görüşmeyi sonlandırmam gerekiyor. Hoşça kalın.',
  ug: 'كەچۈرۈڭ، بۇ تېلېفوننى ئاخىرلاشتۇرۇشۇم كېرەك. خەير-خوش.',
  uk: 'Вибачте, я маю завершити цю розмову. До побачення.',
  ur: 'معاف کیجیے، مجھے یہ کال ختم کرنی ہوگی۔ خدا حافظ۔',
  uz: 'Kechirasiz, bu qo‘ng‘iroqni tugatishim kerak. Xayr.',
  vi: 'Xin lỗi, tôi phải kết thúc cuộc gọi này. Tạm biệt.',
  yue: '唔好意思，我要收線喇。再見。',
};

/** In the language of the call or, where the engine doesn't speak that, in English. */
export function apologyFor(lines: readonly CallLine[], engine: Engine, voiceLanguage: string) {
  // Searches from the end, so the lines must come oldest first, as a call collects them. A speaker
  // who has said nothing yet gives an empty text instead of undefined. That happens when the agent
  // fails before its first words or the caller has kept silent, and the language then has to come
  // from the third argument of languageOf.
  const newest = (speaker: CallSpeaker) => lines.findLast((line) => line.speaker === speaker)?.text ?? '';
  // The agent answers in the language of the other side, whose few words may not tell it.
  const answered = languageOf(undefined, newest('agent'), voiceLanguage);
  // The caller's words are judged last, so they outweigh the agent's where they tell a language.
  // With a French voice, an agent that last spoke Spanish and a caller who only said "ok", the
  // Spanish of the agent is handed on as the hint, not the French of the voice. It is the name
  // that is passed, not the code, as voiceLanguage stands in the same place. If no language was
  // found for the agent, the hint is undefined.
  const language = languageOf(undefined, newest('caller'), answered?.name);
  // Words and language change together: an engine that can't speak Japanese gets the English
  // sentence along with 'English', never Japanese text to be read as English. The same pair is
  // returned when no language was found at all. The table is looked up by code, while the caller
  // gets the name, which goes on to the speech request. As the table is a Record over
  // LanguageCode, a new code without its apology doesn't compile.
  return language && speaks(engine, language)
    ? { words: APOLOGIES[language.code], language: language.name }
    : { words: APOLOGIES['en-us'], language: 'English' };
}
