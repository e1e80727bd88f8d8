import type { Locator, Page } from 'playwright-core';
import { expect, vi } from 'vitest';

const PATIENCE = { timeout: 30_000 };

/** Names a new project in the dialog that is open. */
export async function createProject(page: Page, name: string): Promise<void> {
  await page.getByPlaceholder('Enter project name...').fill(name);
  await page.keyboard.press('Enter');
  await page.getByPlaceholder('Type your message to Claude...').waitFor();
}

/** Writes into the newest message box. */
export async function ask(page: Page, question: string): Promise<void> {
  const box = page.getByPlaceholder(/^Type your message/).last();
  await expectInSight(box);
  await box.fill(question);
  await box.press('Enter');
}

export const nodeWith = (page: Page, text: string) =>
  page.locator('.react-flow__node').filter({ hasText: text });

/** Nobody may have to look for what has just arrived. */
export async function expectInSight(part: Locator): Promise<void> {
  const { width: windowWidth, height: windowHeight } = part.page().viewportSize()!;
  await part.waitFor();
  await vi.waitFor(async () => {
    const { x, y, width } = (await part.boundingBox())!;
    expect(x).toBeGreaterThanOrEqual(0);
    expect(x + width).toBeLessThanOrEqual(windowWidth);
    // Below the application's menu, the navigation and the bar of the canvas.
    expect(y).toBeGreaterThan(125);
    expect(y).toBeLessThan(windowHeight - 40);
  }, PATIENCE);
}

export async function dropFile(target: Locator, name: string, text: string): Promise<void> {
  const dataTransfer = await target.page().evaluateHandle(`{
    const data = new DataTransfer();
    data.items.add(new File([${JSON.stringify(text)}], ${JSON.stringify(name)}));
    data;
  }`);
  await target.dispatchEvent('drop', { dataTransfer, cancelable: true });
}
