// The browser tells the viewer's language. It knows English and Spanish.

const texts = {
    en: {
        film: "Film", pictures: "Pictures", leave: "Leave",
        play: "Play", pause: "Pause", retry: "Try again", enlarge: "Full screen", shrink: "Smaller",
        peaks: "First light", dunes: "Dunes", aurora: "Northern lights",
        forest: "Forest", lighthouse: "Lighthouse", fields: "Summer fields",
    },
    es: {
        film: "Video", pictures: "Imágenes", leave: "Salir",
        play: "Reproducir", pause: "Pausar", retry: "Reintentar", enlarge: "Pantalla completa", shrink: "Reducir",
        peaks: "Primera luz", dunes: "Dunas", aurora: "Aurora boreal",
        forest: "Bosque", lighthouse: "El faro", fields: "Campos de verano",
    },
}[navigator.language.startsWith("es") ? "es" : "en"]

const $ = selector => document.querySelector(selector)

document.querySelectorAll("[data-text]").forEach(element => element.textContent = texts[element.dataset.text])
