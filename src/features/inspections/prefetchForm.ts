/**
 * Loads the modules that a form needs later, as a browser can't fetch them offline. Phones have them already. Throws if
 * one fails to load.
 */
export const prefetchForm = () =>
  Promise.all([
    import('./pages/xunjian/xunjian.vue'),
    import('./pages/xunjian/xunjian_detail_child.vue'),
    import('./pages/xunjian/xunjian_result.vue'),
    import('./pages/xunjian/index.vue'),
    import('@/features/orders/pages/order/order_sign.vue'),
    import('@/ui/forms/DateSheet.vue'),
    import('@/ui/media/drawPhoto'),
    import('@/platform/ChoiceSheet.vue'),
    import('@capacitor/geolocation'),
    // Browsers would load this only with the first request for a position.
    import('@capacitor/geolocation/dist/esm/web'),
    import('gcoord'),
    import('vant/es/image-preview'),
    import('vant/es/image-preview/style'),
  ])
