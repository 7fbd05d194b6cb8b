// Written for browsers of any age: those that are too old for the app are told so.
if (!window.OffscreenCanvas || !CSS.supports('container-type: size')) location.replace('old.html')
