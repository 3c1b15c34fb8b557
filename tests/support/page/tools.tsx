/*
 * Shows the tools page in a bare frame and opens one tool by clicking its button, with its
 * requests met by the given answers.
 */
import { Outlet } from '@tanstack/react-router';
import { page } from 'vitest/browser';
import { ToolsPage } from '#page/features/tools/tools-page.tsx';
import type { PlainKey } from '#page/i18n/index.ts';
import { tr } from '#page/i18n/index.ts';
import { answerRequests } from './requests.ts';
import { showStudio } from './studio.tsx';

export const button = (name: PlainKey) => page.getByRole('button', { name: tr(name), exact: true });

/** The page of the tools without the studio around it, with one of them open. */
export async function showTool(name: PlainKey, answers: Parameters<typeof answerRequests>[0]) {
  // The answers stand ready before the page is drawn, since it may ask for something as soon as it
  // mounts.
  const requests = answerRequests(answers);
  const shown = await showStudio({
    pages: { '/tools': ToolsPage },
    frame: () => (
      <main className="@container/workspace flex h-dvh flex-col">
        <Outlet />
      </main>
    ),
  });
  // A click needs exactly one element, so the first is taken where several buttons have this name.
  await button(name).first().click();
  return { ...shown, requests };
}
