/** The passport's modals are downloaded after it: most visitors of the web edition only look at the passport. */
export const loadModals = () => import('@zerlinprivate/wallet-shared-components/modals');
