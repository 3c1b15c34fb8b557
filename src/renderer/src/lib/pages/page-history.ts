import { createHashHistory, type RouterHistory } from '@tanstack/react-router';

/**
 * The pages that were shown, by the part of the address behind "#". An address that is set by hand, as by the button of a
 * notice, is a step like any other: the router numbers only its own, and needs the number to go back when somebody stays.
 */
export function createPageHistory(): RouterHistory {
  const number = () => {
    if (window.history.state !== null) return;
    const state = { __TSR_index: history.location.state.__TSR_index + 1 };
    // The router puts a function of its own over this one, which would go there at once.
    History.prototype.replaceState.call(window.history, state, '');
  };
  // Before the router looks at it.
  window.addEventListener('popstate', number);
  const history = createHashHistory();
  return history;
}
