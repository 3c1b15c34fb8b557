/*
 * Runs the real BackendGate in a plain browser by putting a fake host object on window. The sample
 * statuses become one flat list of steps. Choosing a step stores its status in a module variable
 * and hands it to the listeners that registered through the fake host. The fake has to be
 * installed before the status subscription starts, and the module finishes loading only after that
 * subscription has first called back.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { subscribeBackendStatus } from '#page/lib/backend/status.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { BackendGate } from '../backend-gate.tsx';
import { scenarios } from './scenarios.ts';

/**
 * The index in this list is the value of the select. "first start" has two statuses and takes 0
 * and 1, so the next scenario is 2.
 */
const steps = Object.entries<readonly BackendStatus[]>(scenarios).flatMap(([name, statuses]) =>
  statuses.map((status) => ({ name, status })),
);

/**
 * Matches the page's initial step of 0, so the select and the published status agree on load.
 */
let current = steps[0]!.status;
const listeners = new Set<(status: BackendStatus) => void>();
const play = (status: BackendStatus) => {
  // Set before the listeners run, so a getStatus call made from within one already gets the new
  // status.
  current = status;
  for (const listener of listeners) listener(status);
};

/** Takes the host's place in a browser without one, and publishes what is chosen on the page. */
function standInForHost(): void {
  const nothing = async () => undefined;
  const backend = {
    getStatus: async () => current,
    onStatus(listener: (status: BackendStatus) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  // A name the object doesn't have yields a function that resolves to undefined, so host calls not
  // imitated here don't throw.
  const others = { get: (known: object, name: string) => Reflect.get(known, name) ?? nothing };
  Object.assign(window, {
    ondrelle: {
      app: { version: '1.4.0', platform: 'linux', isDev: true },
      backend: new Proxy(backend, others),
      files: new Proxy({}, others),
    },
  });
}

standInForHost();
// Later calls of resolve do nothing; this one waits for the first status only.
await new Promise<void>((resolve) => void subscribeBackendStatus(resolve));

/** Every screen of the gate, for the eyes of whoever changes them: "#/gate" of the development server, in a browser. */
export function GatePage() {
  const [step, setStep] = useState(0);
  const choose = (next: number) => {
    setStep(next);
    play(steps[next]!.status);
  };
  return (
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <div className="flex h-dvh flex-col">
          <div className="flex min-h-0 flex-1">
            <BackendGate exempt={false} repairDock={null}>
              <main lang="en" className="flex-1 p-6">
                <Textarea aria-label="Script" defaultValue="Whatever is written here outlasts the backend." />
              </main>
            </BackendGate>
          </div>
          <select
            lang="en"
            aria-label="Status"
            className="border-t bg-background p-2"
            value={step}
            onChange={({ target }) => choose(Number(target.value))}
          >
            {steps.map(({ name, status }, index) => (
              <option key={index} value={index}>
                {`${name}: ${status.stage}`}
              </option>
            ))}
          </select>
        </div>
      </KitProvider>
    </QueryClientProvider>
  );
}
