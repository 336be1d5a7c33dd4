/**
 * Puts off making something until it is first asked for, so that importing a module does nothing. What it is made from
 * is then let go.
 */
export function lazy<T>(make: () => T): () => T {
  let state: { make: () => T } | { value: T } = { make };
  return () => {
    if ('make' in state) state = { value: state.make() };
    return state.value;
  };
}
