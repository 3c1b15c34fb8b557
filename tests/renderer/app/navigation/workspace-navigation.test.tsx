/*
 * Mounts the navigation with three entries and checks the group "Voice" in both of its forms:
 * unfolding in place, and as a fly-out when compact. `frame` sets the navigation beside the
 * router's outlet, so following a link shows the text of the page it leads to. The tests read the
 * state of the group from whether the link "Voice design" exists and from which element bears
 * `aria-current`.
 */
import { Outlet } from '@tanstack/react-router';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { WorkspaceNavigation } from '#page/app/navigation/workspace-navigation.tsx';
import { workspaces, type Workspace } from '#page/app/workspaces.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const clone = workspaces.find(({ path }) => path === '/clone')!;
/**
 * The copy for `/design` keeps the menu of `/clone` apart from its label, and so lands in the same
 * group. `/tools` gets a menu of its own and stays outside it.
 */
const entries: Workspace[] = [
  clone,
  { ...clone, path: '/design', menu: { ...clone.menu!, label: 'nav.design' } },
  { ...clone, path: '/tools', menu: { label: 'tools.title', motion: 'tilt' } },
];
const pages = { '/tools': () => 'Page of tools', '/clone': () => 'Page of clones', '/design': () => 'Page of designs' };
/**
 * Gives back a component, since `showStudio` mounts the frame itself. The extra button is a place
 * outside the navigation for the pointer to go to.
 */
const frame = (compact: boolean) => () => (
  <>
    <WorkspaceNavigation compact={compact} entries={entries} />
    <button type="button">Elsewhere</button>
    <Outlet />
  </>
);
const group = page.getByRole('button', { name: 'Voice' });
const design = page.getByRole('link', { name: 'Voice design' });

test('a group unfolds on its own pages and folds when they are left', async () => {
  const { router } = await showStudio({ pages, frame: frame(false) });
  await expect.element(design).not.toBeInTheDocument();
  await group.click();
  await design.click();
  await expect.element(page.getByText('Page of designs')).toBeVisible();
  await expect.element(design).toHaveAttribute('aria-current', 'page');
  // While the group is unfolded, the link bears the mark. Once it is folded, the link is gone and
  // the group's button takes the mark over, as `true` and not `page`, because it only contains the
  // current page.
  await expect.element(group).not.toHaveAttribute('aria-current');
  await group.click();
  await expect.element(group).toHaveAttribute('aria-current', 'true');
  await router.navigate({ to: '/tools' });
  await expect.element(design).not.toBeInTheDocument();
});

test('a fly-out opens by keys, leads to a page and gives the focus back', async () => {
  await showStudio({ pages, frame: frame(true) });
  (await group.findElement()).focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('link', { name: 'Clone' })).toHaveFocus();
  // ArrowLeft closes the fly-out, and ArrowRight opens it just as ArrowDown did.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(group).toHaveFocus();
  await expect.element(design).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('link', { name: 'Clone' })).toHaveFocus();
  // Tab goes on from "Clone" to "Voice design", and Enter follows that link. The fly-out closes by
  // itself after that.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByText('Page of designs')).toBeVisible();
  await expect.element(design).not.toBeInTheDocument();
  await expect.element(group).toHaveAttribute('aria-current', 'true');
});

test('a resting pointer opens the fly-out, and the click that follows leaves it open', async () => {
  await showStudio({ pages, frame: frame(true) });
  await group.hover();
  await expect.element(design).toBeVisible();
  // The pointer has already opened it, so a click that merely toggled would close it again at
  // once.
  await group.click();
  await expect.element(design).toBeVisible();
  await page.getByRole('button', { name: 'Elsewhere' }).hover();
  await expect.element(design).not.toBeInTheDocument();
});
