/*
 * Reads an object URL from the rendered text after its Activity was hidden and shown, and fetches
 * it to prove that it still yields the Blob's bytes.
 */
import { Activity } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';

const file = new Blob(['sound']);
const Address = () => <output>{useObjectUrl(file)}</output>;

test('what was hidden for a while has an address that works again', async () => {
  const shown = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Address />
    </Activity>
  );
  const { container, rerender } = await render(shown('visible'));
  // Hiding cleans up effects but keeps state.
  await rerender(shown('hidden'));
  await rerender(shown('visible'));
  const loaded = await fetch(container.textContent);
  expect(await loaded.text()).toBe('sound');
});
