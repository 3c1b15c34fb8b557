import { afterEach, expect, test } from 'vitest';
import { BUNDLE, i18n } from '#page/i18n/runtime.ts';
import { parseScript } from '#page/lib/longform/script-speakers.ts';

const WORDS = {
  de: { speech_verbs: 'sagte, fragte, rief', speech_pronouns: 'er, sie', speech_tellers: 'ich' },
  fr: { speech_verbs: 's’écria, dit', speech_pronouns: 'il', speech_tellers: 'je' },
  ar: { speech_verbs: 'قال, قالت', speech_pronouns: 'هو', speech_tellers: 'أنا' },
  ja: { speech_verbs: 'と*は言った', speech_pronouns: '彼', speech_tellers: '私' },
  'zh-CN': { speech_verbs: '说, 问', speech_pronouns: '他, 她', speech_tellers: '我' },
};

afterEach(() => i18n.changeLanguage('en'));

test.each<[keyof typeof WORDS, string, string[]]>([
  [
    'de',
    '„Spät?“, fragte Anna Berg. „Sehr“, sagte er.\nDann rief Emil: „Komm!“',
    ['Anna Berg: Spät?', 'Anna Berg: Sehr', 'Emil: Komm!'],
  ],
  ['de', '»Nein«, sagte ich. "Yes," said Tom.', ['Tom: Yes,']],
  ['fr', "« Non ! » s'écria Paul. « Si », dit Marie.", ['Paul: Non !', 'Marie: Si']],
  ['ar', '«مرحبا»، قالت ليلى بهدوء.', ['ليلى: مرحبا']],
  ['ar', 'فتح الباب وقال سامي: «من؟»\nقال: «ادخل»', ['سامي: من؟', 'سامي: ادخل']],
  ['ja', '「雨だ」とピーターは言った。', ['ピーター: 雨だ']],
  ['zh-CN', '小明说：“下雨了。”', ['小明: 下雨了。']],
])('a story tells who speaks in the words of its language: %s, %s', async (language, text, spoken) => {
  i18n.addResourceBundle(language, BUNDLE, { stories: WORDS[language] }, true, true);
  await i18n.changeLanguage(language);
  const lines = parseScript(text).filter(({ speaker }) => speaker !== 'Narrator');
  expect(lines.map(({ speaker, text: words }) => `${speaker}: ${words}`)).toEqual(spoken);
});

test.each([
  'Мария: Привет.\nИван: Пока.',
  'مريم: أهلا.\nسامي: وداعا.',
  '小明：你好。\n小红：再见。',
  'मीरा: नमस्ते।\nरवि: चलो।',
  'Marta\u00A0: Bonjour.\nPaul\u202F: Salut.',
])('a play has names in any script: %s', (text) => {
  const names = text.split('\n').map((line) => line.split(/[:：]/, 1)[0]!.trim());
  expect(parseScript(text).map(({ speaker }) => speaker)).toEqual(names);
});
