import { expect, test } from 'vitest';
import { isMaskedProxy, maskProxy, unmaskProxy } from '#shared/utils/proxy-password.ts';

test.each([
  ['http://ada:secret@proxy.example:3128', 'http://ada:••••••••@proxy.example:3128'],
  ['ada:s3:c/r@et@proxy.example', 'ada:••••••••@proxy.example'],
  ['http://proxy.example:3128', 'http://proxy.example:3128'],
  ['http://ada@proxy.example:3128', 'http://ada@proxy.example:3128'],
  ['', ''],
])('%s shows as %s and is saved as it was', (address, shown) => {
  expect(maskProxy(address)).toBe(shown);
  expect(unmaskProxy(shown, address)).toBe(address);
});

test('a typed password counts, and dots without a stored one are known for what they are', () => {
  expect(unmaskProxy('http://ada:new@b.example', 'http://ada:old@a.example')).toBe('http://ada:new@b.example');
  expect(isMaskedProxy(unmaskProxy('http://ada:%E2%80%A2%e2%80%a2@b.example', 'http://a.example'))).toBe(true);
});
