import { createHashHistory, type RouterHistory } from '@tanstack/react-router';

/** For an address that was cut off or mistyped, as "#/clone%", the router finds no page: what it begins with is shown. */
function readableHash(): string {
  const { hash } = window.location;
  try {
    decodeURIComponent(hash);
    return hash;
  } catch {
    return hash.replace(/%.*/, '');
  }
}

/**
 * The pages that were shown, by the part of the address behind "#". An address that is set by hand, as by the button of a
 * notice, is a step like any other: the router numbers only its own, and needs the number to go back when somebody stays.
 */
export function createPageHistory(): RouterHistory {
  // The router puts a function of its own over this one, which would go there at once.
  const replace = (state: unknown) => History.prototype.replaceState.call(window.history, state, '', readableHash());
  const number = () => {
    if (window.history.state === null) replace({ __TSR_index: history.location.state.__TSR_index + 1 });
  };
  replace(window.history.state);
  // Before the router looks at it.
  window.addEventListener('popstate', number);
  const history = createHashHistory();
  return history;
}
