/*
 * Chooses the sentence that a caller hears first and names the language it is in. The language is
 * worked out from the person's own words and the language of the voice, and then checked against
 * what the engine can speak. If that yields nothing usable, the English sentence is taken, so
 * there is always a welcome. The name of the person called is built into the English sentence, but
 * put in front of the others. The table is typed by language code, so a code added to that type
 * needs a sentence here before the program passes the type check.
 */
import { type Engine, speaks } from '../engines/catalogue.ts';
import { type LanguageCode, languageOf } from '../speech/languages.ts';

/** What whoever calls hears first: that an AI speaks, and that its words and theirs are kept. */
const WELCOMES: Readonly<Record<LanguageCode, string>> = {
  af: 'Hallo, u praat met ’n KI-assistent. Hierdie gesprek word neergeskryf.',
  am: 'ሰላም፣ ከአርቴፊሻል ኢንተለጀንስ ረዳት ጋር እየተነጋገሩ ነው። ይህ ጥሪ በጽሑፍ ይመዘገባል።',
  ar: 'مرحبًا، أنت تتحدث مع مساعد يعمل بالذكاء الاصطناعي. تُدوَّن هذه المكالمة كتابةً.',
  az: 'Salam, siz süni intellekt köməkçisi ilə danışırsınız. Bu zəng yazıya alınır.',
  be: 'Добры дзень, вы размаўляеце з памочнікам на аснове штучнага інтэлекту. Гэтая размова запісваецца тэкстам.',
  bg: 'Здравейте, разговаряте с асистент с изкуствен интелект. Този разговор се записва като текст.',
  bn: 'হ্যালো, আপনি একজন এআই সহকারীর সঙ্গে কথা বলছেন। এই কলটি লিখে রাখা হচ্ছে।',
  bs: 'Dobar dan, razgovarate s asistentom umjetne inteligencije. Ovaj razgovor se zapisuje.',
  ca: 'Hola, està parlant amb un assistent d’intel·ligència artificial. Aquesta trucada es transcriu.',
  cmn: '您好，您正在与人工智能助手通话。本次通话会以文字记录。',
  cs: 'Dobrý den, mluvíte s asistentem s umělou inteligencí. Tento hovor se zapisuje.',
  cy: 'Helo, rydych chi’n siarad â chynorthwyydd deallusrwydd artiffisial. Mae’r alwad hon yn cael ei hysgrifennu.',
  da: 'Goddag, du taler med en AI-assistent. Samtalen bliver skrevet ned.',
  de: 'Guten Tag, Sie sprechen mit einem KI-Assistenten. Dieses Gespräch wird mitgeschrieben.',
  el: 'Γεια σας, μιλάτε με έναν βοηθό τεχνητής νοημοσύνης. Αυτή η κλήση καταγράφεται γραπτώς.',
  'en-us': 'Hello, you have reached an AI assistant. This call is written down.',
  eo: 'Saluton, vi parolas kun asistanto de artefarita intelekto. Ĉi tiu alvoko estas notata skribe.',
  es: 'Hola, está hablando con un asistente de inteligencia artificial. Esta llamada se transcribe.',
  et: 'Tere, te räägite tehisintellekti abilisega. See kõne pannakse kirja.',
  eu: 'Kaixo, adimen artifizialeko laguntzaile batekin ari zara hizketan. Dei hau idatziz jasotzen da.',
  fa: 'سلام، شما با یک دستیار هوش مصنوعی صحبت می‌کنید. این تماس به صورت نوشته ثبت می‌شود.',
  fi: 'Hei, puhutte tekoälyavustajan kanssa. Tämä puhelu kirjataan ylös.',
  fr: 'Bonjour, vous parlez avec un assistant d’intelligence artificielle. Cet appel est transcrit.',
  ga: 'Dia duit, tá tú ag caint le cúntóir intleachta saorga. Tá an glao seo á scríobh síos.',
  gd: 'Halò, tha sibh a’ bruidhinn ri cuidiche inntinn fhuadain. Tha a’ ghairm seo ga sgrìobhadh sìos.',
  gu: 'નમસ્તે, તમે એઆઈ સહાયક સાથે વાત કરી રહ્યા છો. આ કૉલ લખી લેવામાં આવે છે.',
  haw: 'Aloha, ke kamaʻilio nei ʻoe me kekahi kōkua naʻauao hakuhia. Ke kākau ʻia nei kēia kelepona ʻana.',
  he: 'שלום, השיחה היא עם עוזר בינה מלאכותית. תוכן השיחה נרשם בכתב.',
  hi: 'नमस्ते, आप एक एआई सहायक से बात कर रहे हैं। यह कॉल लिखी जा रही है।',
  hr: 'Dobar dan, razgovarate s asistentom umjetne inteligencije. Ovaj se razgovor zapisuje.',
  ht: 'Bonjou, w ap pale ak yon asistan entèlijans atifisyèl. Y ap ekri sa ki di nan apèl sa a.',
  hu: 'Jó napot, ön egy mesterséges intelligenciával működő asszisztenssel beszél. A hívást írásban rögzítjük.',
  hy: 'Բարև ձեզ, դուք խոսում եք արհեստական բանականության օգնականի հետ։ Այս զանգը գրի է առնվում։',
  id: 'Halo, Anda berbicara dengan asisten AI. Isi panggilan ini dicatat.',
  is: 'Góðan dag, þú ert að tala við gervigreindaraðstoðarmann. Þetta símtal er skráð niður.',
  it: 'Buongiorno, sta parlando con un assistente di intelligenza artificiale. Questa chiamata viene trascritta.',
  // The synthesizer knows no kanji.
  ja: 'こんにちは。エーアイアシスタントがおうけしています。このおでんわのないようは、もじできろくされます。',
  ka: 'გამარჯობა, თქვენ ესაუბრებით ხელოვნური ინტელექტის ასისტენტს. ეს საუბარი წერილობით ფიქსირდება.',
  kk: 'Сәлеметсіз бе, сіз жасанды интеллект көмекшісімен сөйлесіп тұрсыз. Бұл қоңырау жазбаша тіркеледі.',
  kn: 'ನಮಸ್ಕಾರ, ನೀವು ಎಐ ಸಹಾಯಕರೊಂದಿಗೆ ಮಾತನಾಡುತ್ತಿದ್ದೀರಿ. ಈ ಕರೆಯನ್ನು ಬರೆದಿಡಲಾಗುತ್ತದೆ.',
  ko: '안녕하세요, 에이아이 비서와 통화하고 계십니다. 이 통화 내용은 글로 기록됩니다.',
  ku: 'Silav, hûn bi alîkarekî hişê çêkirî re diaxivin. Ev axaftin tê nivîsandin.',
  ky: 'Саламатсызбы, сиз жасалма интеллект жардамчысы менен сүйлөшүп жатасыз. Бул чалуу жазуу түрүндө катталат.',
  la: 'Salve, cum adiutore intellegentiae artificialis loqueris. Hoc colloquium scribitur.',
  lt: 'Laba diena, kalbate su dirbtinio intelekto asistentu. Šis pokalbis užrašomas.',
  lv: 'Labdien, jūs runājat ar mākslīgā intelekta asistentu. Šī saruna tiek pierakstīta.',
  mi: 'Kia ora, kei te kōrero koe ki tētahi kaiāwhina atamai hangahanga. Kei te tuhia tēnei waea.',
  mk: 'Добар ден, зборувате со асистент со вештачка интелигенција. Овој разговор се запишува.',
  ml: 'നമസ്കാരം, നിങ്ങൾ ഒരു എഐ സഹായിയോടാണ് സംസാരിക്കുന്നത്. ഈ കോൾ എഴുതി സൂക്ഷിക്കുന്നു.',
  mr: 'नमस्कार, तुम्ही एआय सहाय्यकाशी बोलत आहात. हा कॉल लिहून ठेवला जातो.',
  ms: 'Helo, anda sedang bercakap dengan pembantu AI. Panggilan ini dicatat secara bertulis.',
  mt: 'Bonġu, qed titkellem ma’ assistent tal-intelliġenza artifiċjali. Din it-telefonata qed tinkiteb.',
  my: 'မင်္ဂလာပါ၊ သင်သည် အေအိုင် လက်ထောက်နှင့် စကားပြောနေပါသည်။ ဤဖုန်းခေါ်ဆိုမှုကို စာဖြင့် မှတ်တမ်းတင်ထားပါသည်။',
  nb: 'God dag, du snakker med en KI-assistent. Denne samtalen blir skrevet ned.',
  ne: 'नमस्ते, तपाईं एआई सहायकसँग कुरा गर्दै हुनुहुन्छ। यो कल लेखेर राखिन्छ।',
  nl: 'Goedendag, u spreekt met een AI-assistent. Dit gesprek wordt uitgeschreven.',
  pa: 'ਸਤਿ ਸ੍ਰੀ ਅਕਾਲ, ਤੁਸੀਂ ਇੱਕ ਏਆਈ ਸਹਾਇਕ ਨਾਲ ਗੱਲ ਕਰ ਰਹੇ ਹੋ। ਇਹ ਕਾਲ ਲਿਖੀ ਜਾ ਰਹੀ ਹੈ।',
  pl: 'Dzień dobry, rozmawiają Państwo z asystentem sztucznej inteligencji. Ta rozmowa jest spisywana.',
  pt: 'Olá, está a falar com um assistente de inteligência artificial. Esta chamada é transcrita.',
  'pt-br': 'Olá, você está falando com um assistente de inteligência artificial. Esta ligação é transcrita.',
  ro: 'Bună ziua, vorbiți cu un asistent cu inteligență artificială. Acest apel este transcris.',
  ru: 'Здравствуйте, вы говорите с помощником на основе искусственного интеллекта. Этот разговор записывается в виде текста.',
  sd: 'هيلو، توهان هڪ اي آءِ مددگار سان ڳالهائي رهيا آهيو. هي ڪال لکي پئي وڃي.',
  si: 'ආයුබෝවන්, ඔබ කතා කරන්නේ කෘත්‍රිම බුද්ධි සහායකයෙකු සමඟයි. මෙම ඇමතුම ලියා තබනු ලැබේ.',
  sk: 'Dobrý deň, hovoríte s asistentom s umelou inteligenciou. Tento hovor sa zapisuje.',
  sl: 'Pozdravljeni, govorite s pomočnikom z umetno inteligenco. Ta pogovor se zapisuje.',
  sq: 'Përshëndetje, po flisni me një asistent të inteligjencës artificiale. Kjo telefonatë shënohet me shkrim.',
  sr: 'Добар дан, разговарате са асистентом вештачке интелигенције. Овај разговор се записује.',
  sv: 'Hej, du talar med en AI-assistent. Samtalet skrivs ner.',
  sw: 'Habari, unazungumza na msaidizi wa akili bandia. Simu hii inaandikwa.',
  ta: 'வணக்கம், நீங்கள் ஒரு செயற்கை நுண்ணறிவு உதவியாளருடன் பேசுகிறீர்கள். இந்த அழைப்பு எழுத்தில் பதிவு செய்யப்படுகிறது.',
  te: 'నమస్కారం, మీరు ఒక ఏఐ సహాయకుడితో మాట్లాడుతున్నారు. ఈ కాల్ రాసి ఉంచబడుతుంది.',
  th: 'สวัสดี คุณกำลังคุยกับผู้ช่วยเอไอ การสนทนานี้จะถูกบันทึกเป็นข้อความ',
  tr: 'Merhaba, bir yapay zekâ asistanıyla görüşüyorsunuz. Bu görüşme yazıya dökülüyor.',
  ug: 'ياخشىمۇسىز، سىز سۈنئىي ئەقىل ياردەمچىسى بىلەن سۆزلىشىۋاتىسىز. بۇ تېلېفون خاتىرىلىنىدۇ.',
  uk: 'Вітаю, ви розмовляєте з помічником на основі штучного інтелекту. Ця розмова записується у вигляді тексту.',
  ur: 'ہیلو، آپ ایک اے آئی معاون سے بات کر رہے ہیں۔ یہ کال لکھی جا رہی ہے۔',
  uz: 'Salom, siz sun’iy intellekt yordamchisi bilan gaplashyapsiz. Bu qo‘ng‘iroq yozib boriladi.',
  vi: 'Xin chào, quý khách đang nói chuyện với trợ lý trí tuệ nhân tạo. Cuộc gọi này được ghi lại thành văn bản.',
  yue: '你好，你而家同緊人工智能助理傾偈。呢個通話會用文字記錄。',
};

/**
 * What is known of the person for whom calls are answered. Of the three fields only `name` ends up
 * in the welcome itself; the other two serve to choose its language.
 */
interface Reception {
  /** Of the person who is called; may be empty. */
  name: string;
  /** Written by them for the agent, or for callers. */
  words: string;
  /**
   * Counts for the choice of language together with `words`. It is no promise that the engine in
   * use speaks that language, which is checked separately.
   */
  voiceLanguage: string;
}

/** In the language in which the person has written what callers are to be told, or in that of the voice. */
export function welcomeFor({ name, words, voiceLanguage }: Reception, engine: Engine) {
  // The result may be missing, so it has to be tested before its code or name is read.
  const language = languageOf(undefined, words, voiceLanguage);
  // Three cases end in English: no language was found, the engine cannot speak the one that was
  // found, or it is English anyway. The missing language must be tested first, as the other two
  // tests need one. With German words and an engine that speaks no German, the caller therefore
  // hears the English sentence, and the language given back is English too, so that words and
  // language still belong together.
  if (!language || !speaks(engine, language) || language.code === 'en-us') {
    // The phrase replaced below must stand in this sentence exactly as it is written there. If the
    // sentence is reworded without it, nothing is replaced and the name is left out with no error.
    // For the name “Hill Practice” the result is “Hello, you have reached the AI assistant of Hill
    // Practice. This call is written down.” The name comes from a function because a plain
    // replacement string would give signs such as `$&` in it a special meaning.
    const welcome = WELCOMES['en-us'];
    return {
      words: name ? welcome.replace('an AI assistant', () => `the AI assistant of ${name}`) : welcome,
      language: 'English',
    };
  }
  // Here the language is known, spoken by the engine and not English. With the name “Praxis am
  // Markt” and German, the caller hears “Praxis am Markt. Guten Tag, Sie sprechen mit einem
  // KI-Assistenten. Dieses Gespräch wird mitgeschrieben.” With an empty name the sentence stays as
  // it is in the table, without a stray full stop in front.
  const welcome = WELCOMES[language.code];
  // A name that stands alone needs no grammar, and is how practices answer the phone.
  return { words: name ? `${name}. ${welcome}` : welcome, language: language.name };
}
