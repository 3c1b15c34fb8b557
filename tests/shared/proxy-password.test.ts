import { expect, test } from 'vitest';
import { maskProxy, unmaskProxy } from '#shared/utils/proxy-password.ts';

test.each([
  ['http://ada:secret@proxy.example:3128', 'http://ada:••••••••@proxy.example:3128'],
  ['ada:s3:c/r@et@proxy.example', 'ada:••••••••@proxy.example'],
  ['http://ada@firm.example:secret@127.0.0.1:9', 'http://ada@firm.example:••••••••@127.0.0.1:9'],
  ['http://FIRM/ada:secret@proxy.example', 'http://FIRM/ada:••••••••@proxy.example'],
  ['http://t0ken@proxy.example:3128', 'http://••••••••@proxy.example:3128'],
  ['http://proxy.example:3128', 'http://proxy.example:3128'],
  ['', ''],
])('%s shows as %s and is saved as it was', (address, shown) => {
  expect(maskProxy(address)).toBe(shown);
  expect(unmaskProxy(shown, address)).toBe(address);
});

test('dots bring the password back for the server that it was typed for, and for no other', () => {
  const stored = 'http://ada:old@a.example:3128';
  expect(unmaskProxy('http://ada:new@b.example', stored)).toBe('http://ada:new@b.example');
  expect(unmaskProxy('http://bea:%E2%80%A2%e2%80%a2@A.example:3128/', stored)).toBe('http://bea:old@A.example:3128/');
  for (const other of [
    'http://ada:••@b.example:3128',
    'http://ada:••@a.example',
    'http://b.example/:••@a.example:3128',
  ])
    expect(unmaskProxy(other, stored)).toBeUndefined();
  expect(unmaskProxy('http://ada:••@a.example', 'http://a.example')).toBeUndefined();
});
