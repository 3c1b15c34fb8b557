import { deflateRawSync } from 'node:zlib';

/** An archive with just the fields that a reader needs. */
function zipOf(files: Record<string, string | Buffer>) {
  const [parts, directory]: [Buffer[], Buffer[]] = [[], []];
  let at = 0;
  for (const [name, text] of Object.entries(files)) {
    const content = deflateRawSync(text);
    const head = Buffer.alloc(30);
    head.writeUInt16LE(name.length, 26);
    const entry = Buffer.alloc(46);
    entry.writeUInt32LE(0x02014b50, 0);
    entry.writeUInt16LE(8, 10);
    entry.writeUInt32LE(content.length, 20);
    entry.writeUInt16LE(name.length, 28);
    entry.writeUInt32LE(at, 42);
    parts.push(head, Buffer.from(name), content);
    directory.push(entry, Buffer.from(name));
    at += 30 + name.length + content.length;
  }
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50, 0);
  end.writeUInt16LE(Object.keys(files).length, 10);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...parts, ...directory, end]);
}

/** A book of these pages, which its spine names in this order. The file of one that is `undefined` is missing. */
export const bookOf = (chapters: (string | Buffer | undefined)[], order = chapters.map((_, i) => i), prefix = '') =>
  zipOf({
    'META-INF/container.xml': '<rootfile full-path="book.opf"/>',
    'book.opf': [
      '<dc:title id="t">The Harbour &amp;\n Other Stories</dc:title>',
      '<dc:creator id="a">Nora Lind</dc:creator><dc:creator id="b">Ida Holm</dc:creator>',
      '<dc:creator opf:role="ill">Bo Berg</dc:creator><meta refines="#b" property="role">trl</meta>',
      ...chapters.map((_, i) => `<item id="c${i}" href="${prefix}${i}.html"/>`),
      ...order.map((i) => `<itemref idref="c${i}"/>`),
    ].join(''),
    ...Object.fromEntries(
      chapters.flatMap((chapter, i) => (chapter === undefined ? [] : [[`${prefix}${i}.html`, chapter]])),
    ),
  });

interface PdfDetails {
  /** Its text is then written as hexadecimal codes in angle brackets. */
  font?: string;
  /** The titles of its outline, each with the page and the height where it leads. */
  outline?: readonly (readonly [title: string, page: number, top: number])[];
}

/** A document whose pages have a line of text at each height from their foot. */
export const pdfOf = (...pages: Readonly<Record<number, string>>[]): File => pdfWith({}, ...pages);

export function pdfWith(
  { font = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>', outline = [] }: PdfDetails,
  ...pages: Readonly<Record<number, string>>[]
): File {
  const pageOf = (lines: Readonly<Record<number, string>>, at: number) => {
    const drawn = Object.entries(lines).map(
      ([top, text]) => `BT /F 12 Tf 50 ${top} Td ${text.startsWith('<') ? text : `(${text})`} Tj ET`,
    );
    const content = drawn.toReversed().join('\n');
    const contents = `/Contents ${at + 1} 0 R/Resources<</Font<</F 3 0 R>>>>`;
    return [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 400]${contents}>>`,
      `<</Length ${content.length}>>stream\n${content}\nendstream\n`,
    ];
  };
  const numbers = pages.map((_, at) => 4 + 2 * at);
  const outlines = 4 + 2 * pages.length;
  const objects = [
    `<</Type/Catalog/Pages 2 0 R${outline.length > 0 ? `/Outlines ${outlines} 0 R` : ''}>>`,
    `<</Type/Pages/Kids[${numbers.map((number) => `${number} 0 R`).join(' ')}]/Count ${pages.length}>>`,
    font,
    ...pages.flatMap((lines, at) => pageOf(lines, numbers[at]!)),
    `<</First ${outlines + 1} 0 R>>`,
    ...outline.map(([title, page, top], at) => {
      const next = at < outline.length - 1 ? `/Next ${outlines + at + 2} 0 R` : '';
      return `<</Title(${title})/Parent ${outlines} 0 R/Dest[${numbers[page]} 0 R/XYZ 0 ${top} 0]${next}>>`;
    }),
  ];
  const body = objects.map((object, at) => `${at + 1} 0 obj${object}endobj\n`).join('');
  return new File([`%PDF-1.4\n${body}trailer<</Root 1 0 R>>`], 'page.pdf');
}
