/*
 * Joins the routes for domains, pages and trees into one router, tried in that order, over one
 * shared context.
 */
import { Router } from 'express';
import { createDomainRoutes } from './domains.js';
import type { NotebookRoutesContext } from './notebook-requests.js';
import { createPageRoutes } from './pages.js';
import { createTreeRoutes } from './tree.js';

export function createNotebookRoutes(context: NotebookRoutesContext) {
  return Router().use(createDomainRoutes(context), createPageRoutes(context), createTreeRoutes(context));
}
