/**
 * One notebook for all profiles, filed by domain, subdomain and path. It shares its files with the notebook of the running
 * server, which takes up what is changed here.
 */
export {
  addSubdomain,
  getOrCreateDomain,
  listDomains,
  renameDomain,
  renameSubdomain,
} from './notebook-domains.js';
export {
  createPage,
  deletePage,
  getPage,
  listPages,
  movePage,
  searchPages,
  updatePage,
} from './notebook-pages.js';
