import { expect, test } from 'vitest';
import { browserUrl } from '#shared/utils/browser-url.ts';

test.each([
  [' example.com ', 'https://example.com/'],
  ['HTTP://example.com/a b', 'http://example.com/a%20b'],
  [`https://e.com/${'a'.repeat(8178)}`, `https://e.com/${'a'.repeat(8178)}`],
])('%s is a website', (input, url) => expect(browserUrl(input)).toBe(url));

test.each([
  ['  ', 'Invalid URL'],
  [5, 'Invalid URL'],
  ['a'.repeat(8193), 'Invalid URL'],
  ['ftp://example.com', 'Only HTTP and HTTPS websites are supported'],
  ['javascript:alert(1)', 'Only HTTP and HTTPS websites are supported'],
  ['https://me:secret@example.com', 'Only HTTP and HTTPS websites are supported'],
])('%s is none', (input, message) => expect(() => browserUrl(input)).toThrow(message));
