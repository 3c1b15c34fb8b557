import type { SVGProps } from 'react';

/** A disc cut by one wave, in the colour of the text around it. */
export function BrandMark(props: SVGProps<SVGSVGElement>) {
  return (
    <svg viewBox="0 0 24 24" fill="currentColor" aria-hidden="true" {...props}>
      <path d="M2.2 10.4A10 10 0 0 1 21.9 10.9C19.9 14.2 17.2 15 14.9 12.6L11.6 9.1C8.6 5.9 4.9 6.6 2.2 10.4Z" />
      <path d="M21.8 13.6A10 10 0 0 1 2.1 13.1C4.1 9.8 6.8 9 9.1 11.4L12.4 14.9C15.4 18.1 19.1 17.4 21.8 13.6Z" />
    </svg>
  );
}
