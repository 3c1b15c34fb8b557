/** A speech after a dash has no end to wait for. */
const CLOSING: Readonly<Record<string, string>> = {
  '—': '',
  '"': '"',
  '“': '”',
  '”': '”',
  '„': '“',
  '‘': '’',
  '«': '»',
  '»': '«',
  '「': '」',
  '『': '』',
};
const OPENS = /(?<=^|[\s(—–：，。-])(?:["”‘»](?=\S)|[“„«「『](?=\s*\S))/gu;

/** What a text sets its speeches with. */
interface Marks {
  quote: RegExp;
  singleQuotes: boolean;
  dashes: boolean;
  /** Whether words tell who has spoken, as "said Ann" does. */
  tells: (words: string) => boolean;
}

const LAST_WORDS = /[,!?…] +([^,!?…]{4,60})$/;

/** The mark of a speech that a paragraph begins and doesn't end, unless that was only forgotten: "“No, said Ann." */
function openMark(paragraph: string, { quote, singleQuotes, dashes, tells }: Marks): string | undefined {
  if (dashes && /^[—–―]/.test(paragraph)) return '—';
  let end = 0;
  for (const { 0: marked, index } of paragraph.matchAll(quote)) end = index + marked.length;
  const rest = paragraph.slice(end);
  const open = rest.match(OPENS)?.find((mark) => singleQuotes || mark !== '‘');
  return open && tells(LAST_WORDS.exec(rest)?.[1] ?? '') ? undefined : open;
}

/** After a dash, and in French, what goes on has the mark that otherwise ends a speech. */
const continuesSpeech = (next: string, mark: string): boolean =>
  mark === '—' ? /^»\s*[^\s«][^«]*$/.test(next) : next.startsWith(mark) || (mark === '«' && /^»\s*\S/.test(next));

/**
 * Each paragraph of a long speech begins with a quotation mark, and only the last one ends with one. Here they become one,
 * with line feeds between them, so that all of it has one speaker.
 */
export function joinLongSpeeches(paragraphs: readonly string[], marks: Marks): string[] {
  const joined: string[] = [];
  let mark: string | undefined;
  for (const [at, paragraph] of paragraphs.entries()) {
    const speech = mark ? mark + paragraph.slice(1).trimStart() : paragraph;
    const open = openMark(speech, marks);
    const isLast = !open || !continuesSpeech(paragraphs[at + 1] ?? '', open);
    // The end of the last one may be forgotten.
    const end = mark && isLast && open ? CLOSING[open] : '';
    joined.push(mark ? `${joined.pop()}\n${speech.slice(1)}${end}` : speech);
    mark = isLast ? undefined : open;
  }
  return joined;
}
