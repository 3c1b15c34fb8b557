import { expect, test, vi } from 'vitest';
import { CallAgreement } from '#main/agents/repair/call-agreement.ts';
import type { AgentCall } from '#shared/wire/agents.ts';

const order = { to: '+19005550199', brief: 'Say hello.', profile_id: 'a', max_minutes: 60 };
const here = () => new AbortController();

test('only the person’s answer to the very call that they see lets it go', async () => {
  const show = vi.fn((_call: AgentCall | null) => true);
  const agreement = new CallAgreement(show);
  const first = agreement.ask(order, here().signal);
  const { id } = agreement.call!;
  expect(await agreement.ask({ ...order, to: '+19005550198' }, here().signal)).toBe(false);
  agreement.answer('another', true);
  expect(agreement.call).toEqual({ ...order, id });
  agreement.answer(id, true);
  expect(await first).toBe(true);
  expect(show.mock.calls).toEqual([[{ ...order, id }], [null]]);

  const gone = here();
  const second = agreement.ask(order, gone.signal);
  agreement.answer(id, true);
  gone.abort();
  expect([await second, agreement.call]).toEqual([false, null]);
  expect(await new CallAgreement(() => false).ask(order, here().signal)).toBe(false);
});
