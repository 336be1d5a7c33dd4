/*
 * Serves one built page for the whole run and passes its address to the tests through the
 * environment; the returned function stops the server.
 */
import { servePage } from './page-server';

export default async function globalSetup(): Promise<() => Promise<void>> {
  const server = await servePage();
  process.env.ORVANE_TEST_URL = server.url;
  return server.close;
}
