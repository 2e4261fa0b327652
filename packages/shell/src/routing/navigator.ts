import type { AppRoute, AppRouteType } from '../contracts';
import { createStore, type Store, updateStore } from '../store';
import { buildHashFromRoute } from './routeHash';
import { applyHash, createRouteState, type RouteState } from './routeState';

export interface Navigator {
  readonly state: Store<RouteState>;
  /** Follows the location hash until the returned function is called. */
  start(): () => void;
  navigateTo(next: AppRouteType | AppRoute): void;
  /**
   * Replaces the location hash and `state.route`, but not `state.screen`. Adds no step to the window's
   * history.
   */
  replaceRoute(route: AppRoute): void;
  /** Shows another route in place of the current one, which then is no step in the window's history. */
  correctRoute(route: AppRoute): void;
  /**
   * Goes one step back in the window's history. The browser needs a moment for this, so the route `expected`
   * is shown at once.
   */
  stepBack(expected: AppRoute): void;
  update(changes: Partial<RouteState>): void;
  setSearchQuery(query: string): void;
}

export function createNavigator(options: {
  /** Called with every route that `navigateTo` opens, but not after a step in the window's history. */
  onNavigate(route: AppRoute): void;
}): Navigator {
  const state = createStore(createRouteState(window.location.hash));

  const update = (changes: Partial<RouteState>) => updateStore(state, changes);

  const replaceHash = (hash: string) => window.history.replaceState(window.history.state, '', hash);

  function followHash() {
    const { hash } = window.location;
    if (hash !== state.get().hash) state.set(applyHash(state.get(), hash));
    const shown = state.get().hash;
    if (hash !== shown) replaceHash(shown);
  }

  function replaceRoute(route: AppRoute) {
    const hash = `#/${buildHashFromRoute(route)}`;
    replaceHash(hash);
    update({ hash, route });
  }

  return {
    state,
    update,
    replaceRoute,

    start() {
      window.addEventListener('hashchange', followHash);
      followHash();
      return () => window.removeEventListener('hashchange', followHash);
    },

    navigateTo(next) {
      let route = typeof next === 'string' ? { type: next } : next;
      if (route.type === 'home') route = { type: 'history' };
      if (route.type === 'search' && !route.query) route = { ...route, query: state.get().searchQuery };
      const hash = `#/${buildHashFromRoute(route)}`;
      if (window.location.hash !== hash) window.location.hash = hash;
      state.set({ ...applyHash(state.get(), hash), isAskedFor: true });
      options.onNavigate(route);
    },

    correctRoute(route) {
      const hash = `#/${buildHashFromRoute(route)}`;
      replaceHash(hash);
      state.set(applyHash(state.get(), hash));
    },

    stepBack(expected) {
      state.set(applyHash(state.get(), `#/${buildHashFromRoute(expected)}`));
      window.history.back();
    },

    setSearchQuery(query) {
      update({ searchQuery: query });
      // Keeps the whole query in the route, so that a later step back to Search shows it again.
      if (state.get().screen === 'search') replaceRoute({ type: 'search', query });
    },
  };
}
