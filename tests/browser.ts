import '../src/style.css'
