import { createRouter, createWebHashHistory } from 'vue-router';
import { runningWork, useGnssStore } from '../app';
import { reportFailure } from '../core';
import { useConnectionStore } from '../device';
import { routes } from './routes';

/** The route is the part of the URL after "#": the host serves only "/", and a reload opens the same page again. */
export const router = createRouter({ history: createWebHashHistory(), routes });

// Some work keeps the user on its page. Neither a link nor the mouse's back button leaves that page.
router.beforeEach(({ name }, from) => {
  const page = runningWork()?.page;
  if (!page) return true;
  return from.name === page ? false : name === page || { name: page };
});

// The start page has no control bar to stop a measurement, and a recording stops when its control bar closes. The
// mouse's back button would open the start page.
router.beforeEach(({ name }) => {
  const isInUse = useConnectionStore().isConnected || useGnssStore().isInUse;
  return name === 'unconnected' && isInUse ? { name: 'connection' } : true;
});

// The code of a page is loaded when the page is first opened, and loading can fail.
router.onError((error) => {
  void reportFailure(error, { message: 'The page could not be opened', advice: 'Restart the application.' });
});
