/*
 * Renders the output panel once for each of two workspaces, both fed by the one shared latest
 * output. The output is then replaced while they are mounted, and the test reads what each panel
 * says about who speaks.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import type { GenerateResult } from '#page/speech/generation/generate-clone.ts';
import { clearLatestOutput, setLatestOutput } from '#page/speech/generation/latest-output.ts';
import { OutputPanel } from '#page/speech/output/output-panel.tsx';
import { answerRequests } from '#tests/support/page/requests.ts';

// The latest output outlives the rendered panels, so it is cleared by hand.
afterEach(() => {
  clearLatestOutput();
  vi.unstubAllGlobals();
});

test('nobody takes the latest take for another voice’s: it names its own, and the greeting stays with voice design', async () => {
  answerRequests({ 'GET /profiles': { body: [{ id: 'p', name: 'Ana', kind: 'clone' }] } });
  const result = { blob: new Blob(['RIFF']), id: 'take' } as GenerateResult;
  setLatestOutput(result, 'Hello', { kind: 'design', greeting: true });
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <OutputPanel workspace="clone" />
        <OutputPanel workspace="design" />
      </KitProvider>
    </QueryClientProvider>,
  );
  const takes = page.getByRole('region', { name: tr('clone.output_title') });
  // The locator has to match a single region here. That holds only if the clone panel shows no
  // output for a greeting.
  await expect.element(takes).toHaveTextContent(tr('projects.designed_voice'));

  setLatestOutput(result, 'Hello', { kind: 'clone', profileId: 'p' });
  // Now both panels show the take, and the name is found by looking up profile `p` in the list of
  // voices.
  await expect.poll(() => takes.elements().map((take) => take.textContent.includes('Ana'))).toEqual([true, true]);
});
