/*
 * Joins the routes that write, export and keep bios into one router. All three groups get the same
 * context and the same store, so they work on one set of bios.
 */
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import type { BioModelServices } from '../../utils/profile/bios/ask-bio-model.js';
import { createBioStore } from '../../utils/profile/bios/bio-store.js';
import { createBioExportRoutes } from './bio-export.js';
import { createBioRecordRoutes } from './bio-records.js';
import { createBioWritingRoutes } from './bio-writing.js';

export type BioRoutesContext = Pick<
  RouteContext,
  'getProfileDir' | 'activeProfileId' | 'clock' | 'errands' | 'reloadAnswers'
> &
  Partial<Pick<RouteContext, 'resolveInternalImage'>> &
  BioModelServices;

/** Short texts about the user, written from what is known of them. */
export function createBioRoutes(context: BioRoutesContext) {
  // Made once for each router and handed to every group, so no group opens a store of its own.
  const bios = createBioStore(context);
  return Router().use(
    createBioWritingRoutes(context, bios),
    createBioExportRoutes(context, bios),
    createBioRecordRoutes(context, bios),
  );
}
