const [QUOTE, BACKSLASH, COMMA, LIST, LIST_END, RECORD, RECORD_END] = Buffer.from('"\\,[]{}');

/**
 * How a JSON text is built, told without parsing it: for brackets and commas by the million the parser needs minutes, and
 * nothing can stop it.
 */
export function structureOf(json: Buffer): { bytes: number; values: number; depth: number } {
  /** Outside of texts. */
  let bytes = 0;
  let values = 1;
  let open = 0;
  let depth = 0;
  let quoted = false;
  for (let at = 0; at < json.length; at++) {
    const byte = json[at];
    if (byte === QUOTE) quoted = !quoted;
    else if (quoted) at += byte === BACKSLASH ? 1 : 0;
    else {
      bytes++;
      if (byte === COMMA) values++;
      else if (byte === LIST || byte === RECORD) {
        values++;
        depth = Math.max(depth, ++open);
      } else if (byte === LIST_END || byte === RECORD_END) open--;
    }
  }
  return { bytes, values, depth };
}
