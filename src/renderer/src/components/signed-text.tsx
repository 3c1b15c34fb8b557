import { withoutSign } from '#page/lib/format/sign.ts';

/** A text whose emoji is for the eyes alone. */
export function SignedText({ text }: { text: string }) {
  const words = withoutSign(text);
  return (
    <>
      <span aria-hidden>{text.slice(0, text.length - words.length)}</span>
      {words}
    </>
  );
}
