/*
 * Turns the finished HTML of each page into a tree of plain elements and gives each tree a route
 * of its own. Parsing happens once at load, so a change of page costs only the router and React's
 * drawing.
 */
import {
  createHashHistory,
  createRootRoute,
  createRoute,
  createRouter,
  Outlet,
  RouterProvider,
} from '@tanstack/react-router';
import { createElement, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';

/** What each page draws, as HTML. */
declare const drawnPages: Record<string, string>;

/**
 * In HTML the mere presence of these attributes counts, as in `disabled=""`. React would take the
 * empty string for false, so they become `true`.
 */
const SWITCHES = ['checked', 'disabled', 'hidden', 'inert', 'multiple', 'open', 'required'];

/** Draws the same element, without anything behind it. */
function copyOf(node: Node, key: number): () => ReactNode {
  const text = node.textContent;
  if (!(node instanceof Element)) return () => text;
  const props: Record<string, unknown> = { key };
  for (const { name, value } of node.attributes) props[name] = SWITCHES.includes(name) ? true : value;
  const { style } = node as HTMLElement;
  // React refuses a style given as a string, so it gets an object of the properties the browser
  // has parsed.
  if (node.hasAttribute('style'))
    props['style'] = Object.fromEntries(Array.from(style, (name) => [name, style.getPropertyValue(name)]));
  // `Array.from` passes the index along as the second argument, which becomes the key of each
  // child.
  const children = Array.from(node.childNodes, copyOf);
  return () => createElement(node.localName, props, ...children.map((draw) => draw()));
}

/** What a change of page costs with the router alone. */
const root = createRootRoute({
  component: () => (
    <div className="flex h-dvh">
      <Outlet />
    </div>
  ),
});
const routes = Object.entries(drawnPages).map(([name, html]) => {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const copies = Array.from(body.childNodes, copyOf);
  // Creates new elements at each render, so React can't skip a subtree for being the same object
  // as before.
  const component = () => copies.map((draw) => draw());
  return createRoute({ getParentRoute: () => root, path: `/${name}`, component });
});
const router = createRouter({ routeTree: root.addChildren(routes), history: createHashHistory() });
createRoot(document.getElementById('root')!).render(<RouterProvider router={router} />);
