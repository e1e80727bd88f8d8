const NEXT_TRY_MS = 500;
const LONGEST_WAIT_MS = 60_000;

// The page may replace its own `fetch`.
const knock = window.fetch.bind(window);

/**
 * Waits for the application's next run, and goes on there. False when it does not come. Another program may have taken
 * the port meanwhile: it does not know the `proof`.
 */
export async function comeBack({ path, proof }) {
  const endsAt = Date.now() + LONGEST_WAIT_MS;
  while (Date.now() < endsAt) {
    await new Promise((resolve) => setTimeout(resolve, NEXT_TRY_MS));
    try {
      const answer = await (await knock(path)).json();
      if (answer.proof !== proof) continue;
      window.location.replace(answer.address);
      return true;
    } catch {
      // Nobody is there yet.
    }
  }
  return false;
}
