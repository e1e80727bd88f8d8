import type { Locator, Page } from 'playwright-core';

const LATENESS_MS = Number(process.env.LATE ?? 0);
const LOOKS = [
  'waitFor',
  'isVisible',
  'count',
  'textContent',
  'inputValue',
  'getAttribute',
  'click',
] as const;
let isLate = LATENESS_MS === 0;

/**
 * `LATE=600` has tests look at their pages so many milliseconds later, as on a busy machine: what only passes by is gone by
 * then.
 */
export function lookLate(page: Page): void {
  if (isLate) return;
  isLate = true;
  const locators: Locator = Object.getPrototypeOf(page.locator('html'));
  for (const name of LOOKS) {
    const look = locators[name] as (...options: unknown[]) => Promise<unknown>;
    const lookLater = async function (this: Locator, ...options: unknown[]) {
      await new Promise((resolve) => setTimeout(resolve, LATENESS_MS));
      return look.apply(this, options);
    };
    Object.assign(locators, { [name]: lookLater });
  }
}
