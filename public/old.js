// Runs in browsers of any age: those too old for the app get a page that says so.
if (!window.OffscreenCanvas || !CSS.supports('container-type: size')) location.replace('old.html')
