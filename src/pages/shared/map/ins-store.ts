import { defineStore } from 'pinia';
import { ref } from 'vue';

/** What the views of the navigation tell each other. */
export const useInsStore = defineStore('insStore', () => ({
  /** A position is known; without one the map gives way to the entry of coordinates. */
  showMap: ref(true),
  /** Asks the map to show the start position, which has changed. */
  triggerCenterMap: ref(false),
}));
