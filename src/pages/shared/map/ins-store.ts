import { defineStore } from 'pinia';
import { ref } from 'vue';

/** State that the views of the INS page share. */
export const useInsStore = defineStore('insStore', () => ({
  /** False if no position is known: the view then asks for coordinates in place of the map. */
  showMap: ref(true),
  /** Set when the start position has changed: the map then moves to it. */
  triggerCenterMap: ref(false),
}));
