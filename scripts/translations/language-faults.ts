interface Writing {
  /** The letters of the language's own script, where that isn't Latin. */
  letters?: RegExp;
  /** Opening and closing mark around names. */
  quotes: string;
  /** Address and words that the language's page rules out. */
  never?: RegExp;
}

const word = (words: string, flags = 'iu') => new RegExp(`(?<!\\p{L})(?:${words})(?!\\p{L})`, flags);

/** Other marks of direction, and Latin that begins or ends with a sign where no marks hold it together. */
const TURNED =
  /[\u200E\u200F\u202A-\u202E\u2066\u2067]|(?<=[\s(\p{Script=Arabic}])(?:--|[./:+])(?=[A-Za-z\d])|:\/\/(?![\w{\u2069])/u;

/** By language, what a machine can see of its page in `docs/translating`. */
const WRITINGS: Record<string, Writing> = {
  ar: { letters: /\p{Script=Arabic}/u, quotes: '«»', never: TURNED },
  de: { quotes: '„“', never: word('du|dich|dir|dein(?:e[mnrs]?)?') },
  es: { quotes: '«»', never: word('usted(?:es)?|elija|presione|inténtelo') },
  fr: { quotes: '«»', never: word('tu|toi|tes') },
  gl: { quotes: '""', never: word('vostedes?') },
  hi: { letters: /\p{Script=Devanagari}/u, quotes: '“”', never: /तुम|(?<!\p{L})तू(?!\p{L})|[०-९]/u },
  id: { quotes: '""', never: /\b(?:anda|kamu)\b|\b[Bb]erkas\b/ },
  it: { quotes: '«»', never: word('Lei|voi', 'u') },
  ja: { letters: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u, quotes: '「」', never: /ダビング|転写/ },
  ko: { letters: /\p{Script=Hangul}/u, quotes: '“”', never: /바로가기/ },
  nl: { quotes: '‘’', never: word('u|uw|uzelf') },
  pl: { quotes: '„”', never: word('Pana?|Pani|Państw[oa]', 'u') },
  pt: { quotes: '“”', never: word('tu|teu|tua|vós|ficheiros?|partilh\\p{L}+|definições|ecrã|guião') },
  ru: { letters: /\p{Script=Cyrillic}/u, quotes: '«»', never: word('ты|тебя|тебе|тво[йяёеи]') },
  sv: { quotes: '””', never: word('ni') },
  th: { letters: /\p{Script=Thai}/u, quotes: '“”', never: /(?<!ขอบ)คุณ(?!ภาพ|สมบัติ|ลักษณะ)|(?<!เ)ท่าน/ },
  tr: { quotes: '“”', never: word('sen|senin|sana|seni') },
  uk: { letters: /\p{Script=Cyrillic}/u, quotes: '«»', never: word('ти|тебе|тобі|тв(?:ій|оя|оє|ої)') },
  vi: { quotes: '“”', never: word('xuất khẩu|nhập khẩu') },
  'zh-CN': { letters: /\p{Script=Han}/u, quotes: '“”', never: /您/ },
  'zh-TW': { letters: /\p{Script=Han}/u, quotes: '「」', never: /您|用戶|崩潰/ },
};

const PLACEHOLDER = /\{\{[^}]*\}\}/g;
const QUOTES = /[«»“”„‟‹›「」『』"]/g;
/** Of names, units and examples that scripts of every kind leave alone. */
const NAMES = new Set(
  `Account Agent Apple Auth Cinematic Compose Docker Large Metal Ondrelle Python Streamable Studio Tailscale Tauri Token
  Twilio Vulkan Whisper en ms s stdio v`.split(/\s+/),
);
/** Abbreviations, names as ROCm, and paths need no list. */
const isName = (part: string) => NAMES.has(part) || !/\p{Ll}/u.test(part) || /\p{L}\p{Lu}|[/-]/u.test(part);
const ENGLISH = /(?<![\p{L}/])(?:the|your|you|with|this|cannot|please)(?!\p{L})/iu;
/** What people say to a program, a colleague or each other: it may address them as Ondrelle may not. */
const SPOKEN = new Set([
  'agentWorkspace.starter',
  'samples.book',
  'samples.story',
  'tools.placeholder_direction',
  'Can you set up a meeting with Amadi on Thursday at ten, and remind me to bring the drawings?',
  'Open the config file in the build folder and change the port to 8080 before you restart the server.',
  'Shh. Do not turn around. Behind the third shelf there is a door, and tonight it is open.',
  'I built it all by myself! You press the red button, you close your eyes, and then breakfast flies in through the window.',
]);

const SIMPLIFIED =
  /[这说时为会个们来对发经过还开关应该设备录删进选择处样动语声视频网络务传输转换写读错误试认终结词汇条项产级线编译请参数资费统计历档体单击无长两图书质调签页变联证许软链门问间闭队随难题预复专业东节总简类维继续缓缩听启员围坏块场报]/u;
const TRADITIONAL =
  /[這說時為會個們來對發經過還開關應該設備錄刪進選擇處樣動語聲視頻網絡務傳輸轉換寫讀錯誤試認終結詞彙條項產級線編譯請參數資費統計歷檔體單擊無長兩圖書質調簽頁變聯證許軟鏈門問間閉隊隨難題預複專業東節總簡類維繼續緩縮聽啟員圍壞塊場報]/u;

/** A letter that looks like one of the language and is another one, or a word of another language. */
function strangeLetter(text: string, english: string, letters: RegExp | undefined): string | undefined {
  const mixed = /\p{Script=Latin}\p{Script=Cyrillic}|\p{Script=Cyrillic}\p{Script=Latin}/u.exec(text)?.[0];
  const known = /[\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}]/u;
  return (
    mixed ??
    text
      .match(/\p{L}/gu)
      ?.find((letter) => ![known, letters].some((script) => script?.test(letter)) && !english.includes(letter))
  );
}

/** Words are left when nothing in the text belongs to the language, or a word is there that only English has. */
function isLeftInEnglish(text: string, english: string, letters: RegExp | undefined): boolean {
  const words = text.replaceAll(PLACEHOLDER, '').replaceAll(/`[^`]*`|"[^"]*"/g, '');
  if (letters && !letters.test(words))
    return words.match(/[\w/.-]*\p{L}[\w/.-]*/gu)?.some((part) => !isName(part)) ?? false;
  const ordinary = words.match(/(?<!\S)\p{L}{2,}/gu)?.filter((part) => !isName(part)) ?? [];
  const sentence = text === english && ordinary.length > 2;
  return sentence || ENGLISH.test(words);
}

const frenchBlankFault = (text: string) =>
  /[ \p{L}\d}][;:?!](?=\s|$)|[^\u00A0\u202F]%|«[^\u00A0\u202F]|[^\u00A0\u202F]»/u.test(text.replace('<1>?</1>', '')) &&
  'lacks a no-break space before ; : ? ! % » or after «';

/** What is wrong by the rules of one language. */
export function languageFaults(language: string, key: string, text: string, english: string): (string | false)[] {
  const writing = WRITINGS[language];
  if (!writing) return [];
  const { letters, quotes, never } = writing;
  const strange = strangeLetter(text, english, letters);
  // Labels of foreign programs keep their marks too.
  const own = (english.match(/[“"][^”"{]*[”"]/g) ?? []).reduce((rest, label) => rest.replace(label, ''), text);
  // An example of speech in a book has the marks that "Cast voices" looks for.
  const quote =
    key === 'stories.split_form_quotes' ? undefined : own.match(QUOTES)?.find((mark) => !quotes.includes(mark));
  const ruledOut = SPOKEN.has(key) ? undefined : never?.exec(text.replaceAll(PLACEHOLDER, 'x'))?.[0];
  const otherHan = { 'zh-TW': SIMPLIFIED, 'zh-CN': TRADITIONAL }[language]?.exec(text)?.[0];
  return [
    isLeftInEnglish(text, english, letters) && 'is left in English, or a part of it',
    strange !== undefined && `has "${strange}" from another script`,
    otherHan !== undefined && `has "${otherHan}" from the other Chinese script`,
    quote !== undefined && `has the mark ${quote}, where this language writes ${quotes}`,
    /\p{L}'\p{L}/u.test(text) && "has ' instead of ’",
    ruledOut !== undefined && `has "${ruledOut}", which docs/translating/${language}.md rules out`,
    language === 'fr' && frenchBlankFault(text),
    language === 'ar' && text.includes('→') && !english.includes('←') && 'has → instead of ←: the line runs leftwards',
  ];
}
