import { createRouter, createWebHashHistory } from 'vue-router';
import { runningWork, useGnssStore } from '../app';
import { reportFailure } from '../core';
import { useConnectionStore } from '../device';
import { routes } from './routes';

/** The page's place stands behind the "#": the host serves the one address "/", and a reload comes back here. */
export const router = createRouter({ history: createWebHashHistory(), routes });

// What must not be left alone keeps the user on its page. No link leads away, nor does the mouse's back button.
router.beforeEach(({ name }, from) => {
  const page = runningWork()?.page;
  if (!page) return true;
  return from.name === page ? false : name === page || { name: page };
});

// The start page has no control bar, by which the user ends what runs, and a recording ends with its bar. The
// mouse's back button leads there, too.
router.beforeEach(({ name }) => {
  const isInUse = useConnectionStore().isConnected || useGnssStore().isInUse;
  return name === 'unconnected' && isInUse ? { name: 'connection' } : true;
});

// A page that is opened for the first time is still to be loaded.
router.onError((error) => {
  void reportFailure(error, { message: 'The page could not be opened', advice: 'Restart the application.' });
});
