import { useNews } from '#page/lib/announce.ts';

/** Where the words of `announce` are read out. */
export function Announcer() {
  const { text, count } = useNews();
  return (
    <span aria-live="polite" className="sr-only">
      {text && <span key={count}>{text}</span>}
    </span>
  );
}
