/** Listeners by event name. When one throws, that is reported, and the others still run. */
export function createEvents<Events extends Record<string, unknown[]>>() {
  const listeners: { event: keyof Events; listener: (...args: never[]) => unknown }[] = [];

  function on<Name extends keyof Events>(event: Name, listener: (...args: Events[Name]) => unknown): void {
    listeners.push({ event, listener });
  }

  function off<Name extends keyof Events>(event: Name, listener: (...args: Events[Name]) => unknown): void {
    const index = listeners.findIndex((entry) => entry.event === event && entry.listener === listener);
    if (index >= 0) listeners.splice(index, 1);
  }

  /** Gives what the listeners returned. */
  function emit<Name extends keyof Events>(event: Name, ...args: Events[Name]): unknown[] {
    const called = listeners.filter((entry) => entry.event === event);
    return called.map(({ listener }) => {
      try {
        return (listener as (...args: Events[Name]) => unknown)(...args);
      } catch (error) {
        console.error(error);
        return undefined;
      }
    });
  }

  /** Emits an event that its listeners may cancel; false when one of them did. */
  function ask<Name extends keyof Events>(
    event: Name,
    args: (cancelable: { preventDefault(): void }) => Events[Name],
  ): boolean {
    let isPrevented = false;
    const preventDefault = () => {
      isPrevented = true;
    };
    emit(event, ...args({ preventDefault }));
    return !isPrevented;
  }

  return { on, off, emit, ask };
}
