import { createHashHistory, createRootRoute, createRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';

/** What a change of page costs with the router alone. */
const root = createRootRoute();
const routes = ['One', 'Two'].map((name) =>
  createRoute({ getParentRoute: () => root, path: `/${name}`, component: () => <h1>{name}</h1> }),
);
const router = createRouter({ routeTree: root.addChildren(routes), history: createHashHistory() });
createRoot(document.getElementById('root')!).render(<RouterProvider router={router} />);
