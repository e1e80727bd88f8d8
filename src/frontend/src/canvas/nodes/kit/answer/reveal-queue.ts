let lastTurn: Promise<void> = Promise.resolve();

/** Resolves once it is this reveal's turn; who gets it must end it. Turns come in the order in which they were asked. */
export function takeRevealTurn(): Promise<() => void> {
  const previous = lastTurn;
  let endTurn = () => {};
  lastTurn = new Promise((resolve) => {
    endTurn = resolve;
  });
  return previous.then(() => endTurn);
}
