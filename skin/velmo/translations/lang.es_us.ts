<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_US" sourcelanguage="en_US">
<context>
    <name>AboutMenu</name>
    <message>
        <source>Erasing everything…</source>
        <translation>Borrando todo…</translation>
    </message>
    <message>
        <source>Erase everything?</source>
        <translation>¿Borrar todo?</translation>
    </message>
    <message>
        <source>Settings, channels and apps will be removed for good. Your USB drives are not touched.</source>
        <translation>Los ajustes, canales y apps se borrarán para siempre. Tus unidades USB quedan intactas.</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>Erase</source>
        <translation>Borrar</translation>
    </message>
    <message>
        <source>Software update</source>
        <translation>Actualización de software</translation>
    </message>
    <message>
        <source>Downloading</source>
        <translation>Descargando</translation>
    </message>
    <message>
        <source>Available</source>
        <translation>Disponible</translation>
    </message>
    <message>
        <source>Early updates</source>
        <translation>Actualizaciones anticipadas</translation>
    </message>
    <message>
        <source>Get new versions before they are finished. They may have flaws.</source>
        <translation>Recibe versiones nuevas antes de que estén terminadas. Pueden tener fallas.</translation>
    </message>
    <message>
        <source>Restart</source>
        <translation>Reiniciar</translation>
    </message>
    <message>
        <source>Factory reset</source>
        <translation>Restablecer valores de fábrica</translation>
    </message>
    <message>
        <source>Returns Velmo to the way it came out of the box.</source>
        <translation>Deja Velmo como cuando lo sacaste de la caja.</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Versión</translation>
    </message>
    <message>
        <source>Model</source>
        <translation>Modelo</translation>
    </message>
    <message>
        <source>Serial number</source>
        <translation>Número de serie</translation>
    </message>
</context>
<context>
    <name>Adapter</name>
    <message>
        <source>The tuning adapter was not found</source>
        <translation>No se encontró el adaptador de TV</translation>
    </message>
    <message>
        <source>The tuning adapter didn’t answer</source>
        <translation>El adaptador de TV no respondió</translation>
    </message>
</context>
<context>
    <name>AdapterMenu</name>
    <message>
        <source>Choose another source</source>
        <translation>Elegir otra fuente</translation>
    </message>
    <message>
        <source>Looking for adapters…</source>
        <translation>Buscando adaptadores…</translation>
    </message>
</context>
<context>
    <name>AddressPage</name>
    <message>
        <source>An address looks like 192.168.1.20.</source>
        <translation>Una dirección es como 192.168.1.20.</translation>
    </message>
    <message>
        <source>IP address</source>
        <translation>Dirección IP</translation>
    </message>
    <message>
        <source>Enter addresses by hand only if your network requires it.</source>
        <translation>Ingresa las direcciones a mano solo si tu red lo requiere.</translation>
    </message>
    <message>
        <source>Automatic</source>
        <translation>Automático</translation>
    </message>
    <message>
        <source>Subnet mask</source>
        <translation>Máscara de subred</translation>
    </message>
    <message>
        <source>Router</source>
        <translation>Router</translation>
    </message>
    <message>
        <source>DNS server</source>
        <translation>Servidor DNS</translation>
    </message>
    <message>
        <source>Connect</source>
        <translation>Conectar</translation>
    </message>
    <message>
        <source>Wi-Fi always gets its addresses automatically.</source>
        <translation>El Wi-Fi siempre obtiene sus direcciones automáticamente.</translation>
    </message>
</context>
<context>
    <name>AlertStrip</name>
    <message>
        <source>Emergency alert</source>
        <translation>Alerta de emergencia</translation>
    </message>
    <message>
        <source>Channel %1 comes back when it is over.</source>
        <translation>El canal %1 volverá cuando termine.</translation>
    </message>
</context>
<context>
    <name>AppDetailsPage</name>
    <message>
        <source>A developer put this app on your Velmo to try it out.</source>
        <translation>Un desarrollador puso esta app en tu Velmo para probarla.</translation>
    </message>
    <message>
        <source>This app isn’t in the catalog right now, so it can’t be opened.</source>
        <translation>Esta app no está en el catálogo ahora, así que no se puede abrir.</translation>
    </message>
    <message>
        <source>Built in</source>
        <translation>Incluida</translation>
    </message>
    <message>
        <source>Version %1</source>
        <translation>Versión %1</translation>
    </message>
    <message>
        <source>Takes up %1</source>
        <translation>Ocupa %1</translation>
    </message>
    <message>
        <source>%1 to download</source>
        <translation>Descarga de %1</translation>
    </message>
    <message>
        <source>Installing…</source>
        <translation>Instalando…</translation>
    </message>
    <message>
        <source>Install</source>
        <translation>Instalar</translation>
    </message>
    <message>
        <source>Update</source>
        <translation>Actualizar</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>Abrir</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>Settings</source>
        <translation>Configuración</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Quitar</translation>
    </message>
    <message>
        <source>Downloading, %1%. It goes on if you leave.</source>
        <translation>Descargando, %1&#xa0;%. Continúa aunque salgas.</translation>
    </message>
    <message>
        <source>Checking and unpacking…</source>
        <translation>Verificando y descomprimiendo…</translation>
    </message>
</context>
<context>
    <name>AppPage</name>
    <message>
        <source>“%1” doesn’t work</source>
        <translation>“%1” no funciona</translation>
    </message>
    <message>
        <source>The app has a fault and was closed. An update from its maker may fix it.</source>
        <translation>La app tiene una falla y se cerró. Una actualización de su creador podría corregirla.</translation>
    </message>
</context>
<context>
    <name>Apps</name>
    <message>
        <source>“%1” was removed</source>
        <translation>Se quitó “%1”</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Quitar</translation>
    </message>
    <message>
        <source>Remove app only</source>
        <translation>Quitar solo la app</translation>
    </message>
    <message>
        <source>Remove “%1”?</source>
        <translation>¿Quitar “%1”?</translation>
    </message>
    <message>
        <source>A developer put this app here. The catalog can’t bring it back.</source>
        <translation>Un desarrollador puso esta app aquí. El catálogo no puede recuperarla.</translation>
    </message>
    <message>
        <source>Its settings and all it has saved go with it, unless you keep them for a later install.</source>
        <translation>Sus ajustes y todo lo que guardó se van con ella, a menos que los conserves para cuando vuelvas a instalarla.</translation>
    </message>
    <message>
        <source>You can install it again from the catalog.</source>
        <translation>Puedes volver a instalarla desde el catálogo.</translation>
    </message>
    <message>
        <source>%1 KB</source>
        <translation>%1 KB</translation>
    </message>
    <message>
        <source>%1 MB</source>
        <translation>%1 MB</translation>
    </message>
    <message>
        <source>%1 GB</source>
        <translation>%1 GB</translation>
    </message>
    <message>
        <source>It is no longer offered, or the catalog can’t be reached right now.</source>
        <translation>Ya no se ofrece, o el catálogo no está disponible en este momento.</translation>
    </message>
    <message>
        <source>Its settings can’t be stored. Remove an app to make room, and try again.</source>
        <translation>No se pueden guardar sus ajustes. Quita una app para liberar espacio e inténtalo de nuevo.</translation>
    </message>
    <message>
        <source>It is a kind of app that this version of Velmo can’t run.</source>
        <translation>Esta versión de Velmo no puede abrir ese tipo de app.</translation>
    </message>
    <message>
        <source>There isn’t enough free space for it.</source>
        <translation>No hay suficiente espacio libre.</translation>
    </message>
    <message>
        <source>The download didn’t finish. Check your network and try again.</source>
        <translation>La descarga no terminó. Revisa tu red e inténtalo de nuevo.</translation>
    </message>
    <message>
        <source>It isn’t what its maker signed, so it may have been tampered with. Nothing was installed.</source>
        <translation>No es lo que firmó su creador, así que pudo haber sido alterada. No se instaló nada.</translation>
    </message>
    <message>
        <source>Its package is damaged, or there is no room to unpack it. Nothing was installed.</source>
        <translation>Su paquete está dañado o no hay espacio para descomprimirlo. No se instaló nada.</translation>
    </message>
    <message>
        <source>Something went wrong. Try again, and restart Velmo if that doesn’t help.</source>
        <translation>Algo salió mal. Inténtalo de nuevo y, si no funciona, reinicia Velmo.</translation>
    </message>
    <message>
        <source>Can’t open “%1”</source>
        <translation>No se puede abrir “%1”</translation>
    </message>
    <message>
        <source>Can’t remove “%1”</source>
        <translation>No se puede quitar “%1”</translation>
    </message>
    <message>
        <source>Can’t update “%1”</source>
        <translation>No se puede actualizar “%1”</translation>
    </message>
    <message>
        <source>Can’t install “%1”</source>
        <translation>No se puede instalar “%1”</translation>
    </message>
    <message>
        <source>“%1” is ready</source>
        <translation>“%1” está lista</translation>
    </message>
    <message>
        <source>“%1” was removed to make room</source>
        <translation>Se quitó “%1” para liberar espacio</translation>
    </message>
</context>
<context>
    <name>AppsPage</name>
    <message>
        <source>Apps</source>
        <translation>Apps</translation>
    </message>
    <message>
        <source>Storage</source>
        <translation>Almacenamiento</translation>
    </message>
    <message>
        <source>Looking for apps…</source>
        <translation>Buscando apps…</translation>
    </message>
    <message>
        <source>Can’t reach the app catalog</source>
        <translation>El catálogo no está disponible</translation>
    </message>
    <message>
        <source>Check your network. Your apps are back as soon as Velmo is online.</source>
        <translation>Revisa tu red. Tus apps volverán en cuanto Velmo esté en línea.</translation>
    </message>
    <message>
        <source>See what your apps take up, and remove them.</source>
        <translation>Mira cuánto ocupan tus apps y quita las que no uses.</translation>
    </message>
    <message>
        <source>An update is waiting.</source>
        <translation>Hay una actualización.</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Detalles</translation>
    </message>
</context>
<context>
    <name>Banner</name>
    <message>
        <source>Live TV</source>
        <translation>TV en vivo</translation>
    </message>
    <message>
        <source>No program information</source>
        <translation>Sin información del programa</translation>
    </message>
    <message>
        <source>Next: %1</source>
        <translation>A continuación: %1</translation>
    </message>
    <message>
        <source>Change channel</source>
        <translation>Cambiar de canal</translation>
    </message>
    <message>
        <source>Unlock</source>
        <translation>Desbloquear</translation>
    </message>
    <message>
        <source>All channels</source>
        <translation>Todos los canales</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Opciones</translation>
    </message>
    <message>
        <source>Guide</source>
        <translation>Guía</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Detalles</translation>
    </message>
</context>
<context>
    <name>ChannelList</name>
    <message>
        <source>Channels</source>
        <translation>Canales</translation>
    </message>
    <message>
        <source>%1 of %2</source>
        <translation>%1 de %2</translation>
    </message>
    <message>
        <source>Page up</source>
        <translation>Página anterior</translation>
    </message>
    <message>
        <source>Page down</source>
        <translation>Página siguiente</translation>
    </message>
</context>
<context>
    <name>ChannelsMenu</name>
    <message>
        <source>Scan for channels</source>
        <translation>Buscar canales</translation>
    </message>
    <message>
        <source>Scan again when you have moved the antenna, or when channels are missing.</source>
        <translation>Busca de nuevo si moviste la antena o si faltan canales.</translation>
    </message>
    <message>
        <source>Antenna</source>
        <translation>Antena</translation>
    </message>
    <message>
        <source>Cable</source>
        <translation>Cable</translation>
    </message>
    <message>
        <source>Edit channels</source>
        <translation>Editar canales</translation>
    </message>
    <message>
        <source>Hide the channels that you never watch.</source>
        <translation>Oculta los canales que nunca ves.</translation>
    </message>
    <message>
        <source>%1 of %2 shown</source>
        <translation>%1 de %2 visibles</translation>
    </message>
    <message>
        <source>Tuning adapter</source>
        <translation>Adaptador de TV</translation>
    </message>
</context>
<context>
    <name>Clock</name>
    <message>
        <source>%1 AM</source>
        <translation>%1 a. m.</translation>
    </message>
    <message>
        <source>%1 PM</source>
        <translation>%1 p. m.</translation>
    </message>
    <message>
        <source>dddd, MMMM d</source>
        <extracomment>A date format of Qt, such as &quot;Monday, March 2&quot;.</extracomment>
        <translation>dddd, d &apos;de&apos; MMMM</translation>
    </message>
</context>
<context>
    <name>ConnectingDialog</name>
    <message>
        <source>Couldn’t connect</source>
        <translation>No se pudo conectar</translation>
    </message>
    <message>
        <source>Check that the cable is plugged in and the router is on.</source>
        <translation>Revisa que el cable esté conectado y el router encendido.</translation>
    </message>
    <message>
        <source>Connecting to “%1”…</source>
        <translation>Conectando a “%1”…</translation>
    </message>
    <message>
        <source>Connecting…</source>
        <translation>Conectando…</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Cerrar</translation>
    </message>
    <message>
        <source>The password is wrong</source>
        <translation>La contraseña es incorrecta</translation>
    </message>
    <message>
        <source>It is often printed on the router. Capitals matter.</source>
        <translation>Suele estar impresa en el router. Las mayúsculas cuentan.</translation>
    </message>
    <message>
        <source>Check the network’s name, and that the router is on and not too far away.</source>
        <translation>Revisa el nombre de la red, y que el router esté encendido y no muy lejos.</translation>
    </message>
    <message>
        <source>Try again</source>
        <translation>Reintentar</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>Aceptar</translation>
    </message>
</context>
<context>
    <name>DetailsPage</name>
    <message>
        <source>Watch</source>
        <translation>Ver</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Cerrar</translation>
    </message>
    <message>
        <source>Read on</source>
        <translation>Seguir leyendo</translation>
    </message>
</context>
<context>
    <name>DevicesMenu</name>
    <message>
        <source>Name</source>
        <translation>Nombre</translation>
    </message>
    <message>
        <source>Phones on your network find this Velmo by its name.</source>
        <translation>Los teléfonos de tu red encuentran este Velmo por su nombre.</translation>
    </message>
    <message>
        <source>Name of this Velmo</source>
        <translation>Nombre de este Velmo</translation>
    </message>
    <message>
        <source>Phone as a remote</source>
        <translation>Teléfono como control remoto</translation>
    </message>
    <message>
        <source>Connect Velmo to your network first.</source>
        <translation>Primero conecta Velmo a tu red.</translation>
    </message>
    <message>
        <source>USB drives</source>
        <translation>Unidades USB</translation>
    </message>
    <message>
        <source>Drives appear under Media as soon as you plug them in.</source>
        <translation>Las unidades aparecen en Multimedia en cuanto las conectas.</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Ninguna</translation>
    </message>
    <message>
        <source>Control Velmo and type text from your phone.</source>
        <translation>Controla Velmo y escribe desde tu teléfono.</translation>
    </message>
    <message>
        <source>Join the same network with your phone, open its remote app and choose “%1”.</source>
        <translation>Conecta tu teléfono a la misma red, abre su app de control remoto y elige “%1”.</translation>
    </message>
</context>
<context>
    <name>Dialog</name>
    <message>
        <source>OK</source>
        <translation>Aceptar</translation>
    </message>
</context>
<context>
    <name>Display</name>
    <message>
        <source>Full HD</source>
        <translation>Full HD</translation>
    </message>
    <message>
        <source>HD</source>
        <translation>HD</translation>
    </message>
    <message>
        <source>Standard</source>
        <translation>Estándar</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Desactivado</translation>
    </message>
    <message>
        <source>Side by side</source>
        <translation>Lado a lado</translation>
    </message>
    <message>
        <source>Top and bottom</source>
        <translation>Arriba y abajo</translation>
    </message>
    <message>
        <source>The picture format couldn’t be changed</source>
        <translation>No se pudo cambiar el formato de imagen</translation>
    </message>
</context>
<context>
    <name>DisplayMenu</name>
    <message>
        <source>Resolution</source>
        <translation>Resolución</translation>
    </message>
    <message>
        <source>Only the resolutions that your TV can show are offered.</source>
        <translation>Solo se ofrecen las resoluciones que tu TV puede mostrar.</translation>
    </message>
    <message>
        <source>3D</source>
        <translation>3D</translation>
    </message>
    <message>
        <source>Choose the format of your 3D movie. After a restart, 3D is off again.</source>
        <translation>Elige el formato de tu película 3D. Al reiniciar, el 3D se desactiva.</translation>
    </message>
    <message>
        <source>Your TV doesn’t offer 3D at this resolution.</source>
        <translation>Tu TV no ofrece 3D con esta resolución.</translation>
    </message>
    <message>
        <source>Stretch narrow video</source>
        <translation>Estirar video angosto</translation>
    </message>
    <message>
        <source>Fills the screen with 4:3 video instead of showing bars at its sides. Applies from the next video.</source>
        <translation>Llena la pantalla con el video 4:3 en vez de mostrar barras a los lados. Se aplica desde el próximo video.</translation>
    </message>
    <message>
        <source>Aurora</source>
        <translation>Aurora</translation>
    </message>
    <message>
        <source>Ember</source>
        <translation>Brasa</translation>
    </message>
    <message>
        <source>Graphite</source>
        <translation>Grafito</translation>
    </message>
    <message>
        <source>Midnight</source>
        <translation>Medianoche</translation>
    </message>
    <message>
        <source>Background</source>
        <translation>Fondo</translation>
    </message>
    <message>
        <source>The picture behind the menus.</source>
        <translation>La imagen detrás de los menús.</translation>
    </message>
    <message>
        <source>Screen saver</source>
        <translation>Protector de pantalla</translation>
    </message>
    <message>
        <source>Turns the picture off when nothing plays and no button is pressed. Any button brings it back.</source>
        <translation>Apaga la imagen cuando no se reproduce nada ni se presiona un botón. Cualquier botón la enciende.</translation>
    </message>
    <message>
        <source>After %1 min</source>
        <translation>Tras %1&#xa0;min</translation>
    </message>
    <message>
        <source>Never</source>
        <translation>Nunca</translation>
    </message>
</context>
<context>
    <name>EditChannelsPage</name>
    <message>
        <source>One channel has to stay</source>
        <translation>Debe quedar un canal</translation>
    </message>
    <message>
        <source>Edit channels</source>
        <translation>Editar canales</translation>
    </message>
    <message>
        <source>Show or hide this channel</source>
        <translation>Mostrar u ocultar este canal</translation>
    </message>
    <message>
        <source>%1 of %2 shown</source>
        <translation>%1 de %2 visibles</translation>
    </message>
</context>
<context>
    <name>FarewellPage</name>
    <message>
        <source>That didn’t work. Please try again.</source>
        <translation>No funcionó. Inténtalo de nuevo.</translation>
    </message>
</context>
<context>
    <name>Folder</name>
    <message>
        <source>The drive was disconnected</source>
        <translation>Se desconectó la unidad</translation>
    </message>
    <message>
        <source>Can’t open “%1”. Is its drive connected?</source>
        <translation>No se puede abrir “%1”. ¿Está conectada su unidad?</translation>
    </message>
    <message>
        <source>The server has left the network</source>
        <translation>El servidor ya no está en la red</translation>
    </message>
    <message>
        <source>Can’t open “%1”. Is its server switched on?</source>
        <translation>No se puede abrir “%1”. ¿Está encendido su servidor?</translation>
    </message>
</context>
<context>
    <name>Guide</name>
    <message>
        <source>Yesterday</source>
        <translation>Ayer</translation>
    </message>
    <message>
        <source>Today</source>
        <translation>Hoy</translation>
    </message>
    <message>
        <source>Tomorrow</source>
        <translation>Mañana</translation>
    </message>
    <message>
        <source>ddd, MMM d</source>
        <extracomment>A date format of Qt, such as &quot;Mon, Mar 2&quot;.</extracomment>
        <translation>ddd d MMM</translation>
    </message>
    <message>
        <source>%1 h</source>
        <translation>%1 h</translation>
    </message>
    <message>
        <source>%1 min</source>
        <translation>%1 min</translation>
    </message>
    <message>
        <source>%1 left</source>
        <translation>tiempo restante: %1</translation>
    </message>
</context>
<context>
    <name>GuidePage</name>
    <message>
        <source>The guide fills in by itself, with as much as each station sends.</source>
        <translation>La guía se llena sola, con lo que envía cada estación.</translation>
    </message>
    <message>
        <source>No program information</source>
        <translation>Sin información del programa</translation>
    </message>
    <message>
        <source>Watch</source>
        <translation>Ver</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Detalles</translation>
    </message>
    <message>
        <source>Back to now</source>
        <translation>Volver a ahora</translation>
    </message>
</context>
<context>
    <name>HomePage</name>
    <message>
        <source>Now playing</source>
        <translation>Reproduciendo</translation>
    </message>
    <message>
        <source>Live TV</source>
        <translation>TV en vivo</translation>
    </message>
    <message>
        <source>News, sports and shows from your antenna or cable, as they happen.</source>
        <translation>Noticias, deportes y programas por antena o cable, al momento.</translation>
    </message>
    <message>
        <source>Guide</source>
        <translation>Guía</translation>
    </message>
    <message>
        <source>See what’s on now, and what’s coming up on every channel.</source>
        <translation>Mira qué hay ahora y qué viene después en cada canal.</translation>
    </message>
    <message>
        <source>Recordings</source>
        <translation>Grabaciones</translation>
    </message>
    <message>
        <source>The shows you saved, ready when you are.</source>
        <translation>Los programas que guardaste, listos cuando tú quieras.</translation>
    </message>
    <message>
        <source>Media</source>
        <translation>Multimedia</translation>
    </message>
    <message>
        <source>Your own movies, music and photos, on the big screen.</source>
        <translation>Tus películas, tu música y tus fotos, en la pantalla grande.</translation>
    </message>
    <message>
        <source>Apps</source>
        <translation>Apps</translation>
    </message>
    <message>
        <source>More to watch and listen to, from the services you love.</source>
        <translation>Más para ver y escuchar, de tus servicios favoritos.</translation>
    </message>
    <message>
        <source>Settings</source>
        <translation>Configuración</translation>
    </message>
    <message>
        <source>A software update is waiting for you under About.</source>
        <translation>Una actualización te espera en Acerca de.</translation>
    </message>
    <message>
        <source>Picture, sound, language and network, just the way you like them.</source>
        <translation>Imagen, sonido, idioma y red, justo como te gustan.</translation>
    </message>
    <message>
        <source>Paused</source>
        <translation>En pausa</translation>
    </message>
</context>
<context>
    <name>KeepPictureDialog</name>
    <message>
        <source>Keep this picture?</source>
        <translation>¿Conservar esta imagen?</translation>
    </message>
    <message>
        <source>If you do nothing, the previous one comes back.</source>
        <translation>Si no haces nada, volverá la anterior.</translation>
    </message>
    <message>
        <source>Go back</source>
        <translation>Restaurar</translation>
    </message>
    <message>
        <source>Keep</source>
        <translation>Conservar</translation>
    </message>
</context>
<context>
    <name>Keyboard</name>
    <message>
        <source>You can also type on your phone.</source>
        <translation>También puedes escribir en tu teléfono.</translation>
    </message>
    <message>
        <source>Done</source>
        <translation>Listo</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>Borrar</translation>
    </message>
    <message>
        <source>Digits 1 to 5</source>
        <translation>Dígitos 1 a 5</translation>
    </message>
    <message>
        <source>Digits 6 to 0</source>
        <translation>Dígitos 6 a 0</translation>
    </message>
</context>
<context>
    <name>Live</name>
    <message>
        <source>Velmo can’t play this sound format</source>
        <translation>Velmo no puede reproducir este formato de audio</translation>
    </message>
</context>
<context>
    <name>LiveMark</name>
    <message>
        <source>LIVE</source>
        <translation>EN VIVO</translation>
    </message>
</context>
<context>
    <name>LivePage</name>
    <message>
        <source>Track %1</source>
        <translation>Pista %1</translation>
    </message>
    <message>
        <source>Previous channel</source>
        <translation>Canal anterior</translation>
    </message>
    <message>
        <source>Audio language</source>
        <translation>Idioma del audio</translation>
    </message>
    <message>
        <source>Edit channels</source>
        <translation>Editar canales</translation>
    </message>
    <message>
        <source>Stop live TV</source>
        <translation>Detener la TV en vivo</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Opciones</translation>
    </message>
    <message>
        <source>Live TV can’t be paused</source>
        <translation>La TV en vivo no se puede pausar</translation>
    </message>
    <message>
        <source>3D is on. Turn it off in Settings, Display and 3D.</source>
        <translation>El 3D está activado. Desactívalo en Configuración, Pantalla y 3D.</translation>
    </message>
</context>
<context>
    <name>MediaPage</name>
    <message>
        <source>Remove shortcut</source>
        <translation>Quitar acceso directo</translation>
    </message>
    <message>
        <source>Add to shortcuts</source>
        <translation>Crear acceso directo</translation>
    </message>
    <message>
        <source>Sort from A to Z</source>
        <translation>Ordenar de la A a la Z</translation>
    </message>
    <message>
        <source>Sort from Z to A</source>
        <translation>Ordenar de la Z a la A</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Opciones</translation>
    </message>
    <message>
        <source>Media</source>
        <translation>Multimedia</translation>
    </message>
    <message>
        <source>Sources</source>
        <translation>Fuentes</translation>
    </message>
    <message>
        <source>Press Info on a folder to keep a shortcut to it here.</source>
        <translation>Presiona Info en una carpeta para tener aquí un acceso directo.</translation>
    </message>
    <message>
        <source>Reading the folder…</source>
        <translation>Leyendo la carpeta…</translation>
    </message>
    <message>
        <source>Nothing to play here</source>
        <translation>Nada que reproducir aquí</translation>
    </message>
    <message>
        <source>This folder holds no movies, music or photos.</source>
        <translation>Esta carpeta no tiene películas, música ni fotos.</translation>
    </message>
    <message>
        <source>One file that Velmo can’t open</source>
        <translation>Un archivo que Velmo no puede abrir</translation>
    </message>
    <message>
        <source>%1 files that Velmo can’t open</source>
        <translation>%1 archivos que Velmo no puede abrir</translation>
    </message>
    <message>
        <source>Sorting and shortcuts</source>
        <translation>Orden y accesos directos</translation>
    </message>
    <message>
        <source>%1 of %2</source>
        <translation>%1 de %2</translation>
    </message>
    <message>
        <source>No drives or servers found</source>
        <translation>No se encontraron unidades ni servidores</translation>
    </message>
    <message>
        <source>Plug a USB drive into your Velmo, or start a media server on your home network, and it appears here.</source>
        <translation>Conecta una unidad USB a tu Velmo o enciende un servidor multimedia en tu red y aparecerá aquí.</translation>
    </message>
</context>
<context>
    <name>MusicCover</name>
    <message>
        <source>Loading…</source>
        <translation>Cargando…</translation>
    </message>
    <message>
        <source>Track %1 of %2</source>
        <translation>Pista %1 de %2</translation>
    </message>
</context>
<context>
    <name>Network</name>
    <message>
        <source>Connected</source>
        <translation>Conectado</translation>
    </message>
    <message>
        <source>No internet</source>
        <translation>Sin internet</translation>
    </message>
    <message>
        <source>Not connected</source>
        <translation>Sin conexión</translation>
    </message>
    <message>
        <source>The network cable is unplugged</source>
        <translation>El cable de red está desconectado</translation>
    </message>
    <message>
        <source>Wrong password for “%1”</source>
        <translation>Contraseña incorrecta para “%1”</translation>
    </message>
    <message>
        <source>“%1” is out of range</source>
        <translation>“%1” está fuera de alcance</translation>
    </message>
    <message>
        <source>Connected again</source>
        <translation>Conectado de nuevo</translation>
    </message>
</context>
<context>
    <name>NetworkMenu</name>
    <message>
        <source>Status</source>
        <translation>Estado</translation>
    </message>
    <message>
        <source>Wi-Fi</source>
        <translation>Wi-Fi</translation>
    </message>
    <message>
        <source>Choose a wireless network.</source>
        <translation>Elige una red inalámbrica.</translation>
    </message>
    <message>
        <source>Network cable</source>
        <translation>Cable de red</translation>
    </message>
    <message>
        <source>Connect through the cable at the back of your Velmo.</source>
        <translation>Conéctate con el cable de la parte trasera de tu Velmo.</translation>
    </message>
    <message>
        <source>In use</source>
        <translation>En uso</translation>
    </message>
    <message>
        <source>IP address</source>
        <translation>Dirección IP</translation>
    </message>
    <message>
        <source>Most networks hand out addresses automatically.</source>
        <translation>La mayoría de las redes asignan las direcciones automáticamente.</translation>
    </message>
    <message>
        <source>MAC address</source>
        <translation>Dirección MAC</translation>
    </message>
</context>
<context>
    <name>NowAndNext</name>
    <message>
        <source>Next: %1</source>
        <translation>A continuación: %1</translation>
    </message>
</context>
<context>
    <name>ObstacleNotice</name>
    <message>
        <source>This program is locked</source>
        <translation>Este programa está bloqueado</translation>
    </message>
    <message>
        <source>It is rated %1, which is above your limit. Press OK to enter your PIN.</source>
        <translation>Su clasificación, %1, supera tu límite. Presiona OK para ingresar tu PIN.</translation>
    </message>
    <message>
        <source>No signal on %1</source>
        <translation>Sin señal en el %1</translation>
    </message>
    <message>
        <source>Check the antenna or cable, or try another channel. The picture comes back with the signal.</source>
        <translation>Revisa la antena o el cable, o prueba otro canal. La imagen vuelve con la señal.</translation>
    </message>
    <message>
        <source>%1 is off the air</source>
        <translation>El %1 está fuera del aire</translation>
    </message>
    <message>
        <source>The station isn’t sending this channel right now. If it has moved, a channel scan finds it again.</source>
        <translation>La emisora no transmite este canal ahora. Si cambió de lugar, una búsqueda de canales lo encontrará.</translation>
    </message>
    <message>
        <source>The tuning adapter is missing</source>
        <translation>Falta el adaptador de TV</translation>
    </message>
    <message>
        <source>Can’t show %1</source>
        <translation>No se puede mostrar el %1</translation>
    </message>
    <message>
        <source>Try another channel, and restart Velmo if that doesn’t help.</source>
        <translation>Prueba otro canal y, si no funciona, reinicia Velmo.</translation>
    </message>
    <message>
        <source>Check that it is switched on and on the same network as Velmo. The picture comes back with it.</source>
        <translation>Revisa que esté encendido y en la misma red que Velmo. La imagen volverá con él.</translation>
    </message>
    <message>
        <source>Velmo doesn’t know its rating yet. Press OK to enter your PIN.</source>
        <translation>Velmo aún no conoce su clasificación. Presiona OK para ingresar tu PIN.</translation>
    </message>
</context>
<context>
    <name>OnNow</name>
    <message>
        <source>On now</source>
        <translation>Ahora en TV</translation>
    </message>
</context>
<context>
    <name>OperaBrowserPage</name>
    <message>
        <source>“%1” stopped working</source>
        <translation>“%1” dejó de funcionar</translation>
    </message>
    <message>
        <source>You can open it again.</source>
        <translation>Puedes volver a intentarlo.</translation>
    </message>
    <message>
        <source>Can’t open “%1”</source>
        <translation>No se puede abrir “%1”</translation>
    </message>
    <message>
        <source>Check your network and try again.</source>
        <translation>Revisa tu red e inténtalo de nuevo.</translation>
    </message>
    <message>
        <source>Press Back again to leave</source>
        <translation>Presiona Volver otra vez para salir</translation>
    </message>
    <message>
        <source>Opening “%1”…</source>
        <translation>Abriendo “%1”…</translation>
    </message>
</context>
<context>
    <name>ParentalMenu</name>
    <message>
        <source>Enter the PIN again</source>
        <translation>Repite el PIN</translation>
    </message>
    <message>
        <source>That isn’t the same PIN.</source>
        <translation>No es el mismo PIN.</translation>
    </message>
    <message>
        <source>Choose a PIN</source>
        <translation>Elige un PIN</translation>
    </message>
    <message>
        <source>A PIN has four digits.</source>
        <translation>Un PIN tiene cuatro dígitos.</translation>
    </message>
    <message>
        <source>No limit</source>
        <translation>Sin límite</translation>
    </message>
    <message>
        <source>Up to %1</source>
        <translation>Hasta %1</translation>
    </message>
    <message>
        <source>Lock with a PIN</source>
        <translation>Bloquear con un PIN</translation>
    </message>
    <message>
        <source>The PIN protects these limits, the channel list and the factory reset. Turning it off lifts the limits.</source>
        <translation>El PIN protege estos límites, la lista de canales y el restablecimiento de fábrica. Al desactivarlo se quitan los límites.</translation>
    </message>
    <message>
        <source>TV shows</source>
        <translation>Programas de TV</translation>
    </message>
    <message>
        <source>Movies</source>
        <translation>Películas</translation>
    </message>
    <message>
        <source>Change PIN</source>
        <translation>Cambiar el PIN</translation>
    </message>
    <message>
        <source>PIN changed</source>
        <translation>Se cambió el PIN</translation>
    </message>
    <message>
        <source>The highest rating allowed on live TV. Tuning adapters, apps, the internet and your own files are not locked.</source>
        <translation>La clasificación más alta permitida en la TV en vivo. Los adaptadores de TV, las apps, internet y tus archivos no se bloquean.</translation>
    </message>
</context>
<context>
    <name>PicturePage</name>
    <message>
        <source>Can’t show this photo</source>
        <translation>No se puede mostrar esta foto</translation>
    </message>
    <message>
        <source>It is damaged, too large, or in a format that Velmo doesn’t know.</source>
        <translation>El archivo está dañado, es demasiado grande o tiene un formato que Velmo no conoce.</translation>
    </message>
    <message>
        <source>%1 of %2</source>
        <translation>%1 de %2</translation>
    </message>
    <message>
        <source>Slide show</source>
        <translation>Presentación</translation>
    </message>
    <message>
        <source>It didn’t arrive over the network, is too large, or is in a format that Velmo doesn’t know.</source>
        <translation>No llegó por la red, es demasiado grande o tiene un formato que Velmo no conoce.</translation>
    </message>
    <message>
        <source>Sent from your home network</source>
        <translation>Enviada desde tu red doméstica</translation>
    </message>
</context>
<context>
    <name>Pin</name>
    <message>
        <source>Enter your PIN</source>
        <translation>Ingresa tu PIN</translation>
    </message>
    <message>
        <source>Wrong PIN. Try again.</source>
        <translation>PIN incorrecto. Inténtalo de nuevo.</translation>
    </message>
    <message>
        <source>Too many wrong PINs. Try again in %1 min.</source>
        <translation>Demasiados errores. Reintenta en %1 min.</translation>
    </message>
    <message>
        <source>Too many wrong PINs. Try again in %1 s.</source>
        <translation>Demasiados errores. Reintenta en %1 s.</translation>
    </message>
</context>
<context>
    <name>Playback</name>
    <message>
        <source>It can’t be read. It may be damaged, or its drive was unplugged.</source>
        <translation>No se puede leer. Quizá el archivo esté dañado o se desconectó su unidad.</translation>
    </message>
    <message>
        <source>The connection failed. Check your network and try again.</source>
        <translation>Falló la conexión. Revisa tu red e inténtalo de nuevo.</translation>
    </message>
    <message>
        <source>Its source doesn’t allow it to be played here.</source>
        <translation>Su fuente no permite reproducirlo aquí.</translation>
    </message>
    <message>
        <source>Its source isn’t available right now.</source>
        <translation>Su fuente no está disponible en este momento.</translation>
    </message>
    <message>
        <source>Velmo can’t show this picture format</source>
        <translation>Velmo no puede mostrar este formato de imagen</translation>
    </message>
    <message>
        <source>Velmo can’t play this sound format</source>
        <translation>Velmo no puede reproducir este formato de audio</translation>
    </message>
    <message>
        <source>Something went wrong. Try again, and restart Velmo if that doesn’t help.</source>
        <translation>Algo salió mal. Inténtalo de nuevo y, si no funciona, reinicia Velmo.</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>Aceptar</translation>
    </message>
    <message>
        <source>Play next</source>
        <translation>Ir al siguiente</translation>
    </message>
    <message>
        <source>Can’t play “%1”</source>
        <translation>No se puede reproducir “%1”</translation>
    </message>
    <message>
        <source>Can’t play this</source>
        <translation>No se puede reproducir</translation>
    </message>
    <message>
        <source>It is missing or damaged.</source>
        <translation>No se encuentra o está dañado.</translation>
    </message>
    <message>
        <source>Velmo can’t play this format.</source>
        <translation>Velmo no puede reproducir este formato.</translation>
    </message>
    <message>
        <source>The server doesn’t answer. Check your network and try again.</source>
        <translation>El servidor no responde. Revisa tu red y vuelve a intentarlo.</translation>
    </message>
    <message>
        <source>The server doesn’t have it, or no longer.</source>
        <translation>El servidor no lo tiene, o ya no.</translation>
    </message>
    <message>
        <source>The server has a problem. Try again later.</source>
        <translation>El servidor tiene un problema. Inténtalo más tarde.</translation>
    </message>
    <message>
        <source>The server’s certificate isn’t valid, so the connection wouldn’t be safe.</source>
        <translation>El certificado del servidor no es válido, así que la conexión no sería segura.</translation>
    </message>
    <message>
        <source>The connection to the server was lost. Check your network and try again.</source>
        <translation>Se perdió la conexión con el servidor. Revisa tu red y vuelve a intentarlo.</translation>
    </message>
    <message>
        <source>The network is down. Check the cable or the Wi-Fi.</source>
        <translation>No hay red. Revisa el cable o el Wi-Fi.</translation>
    </message>
</context>
<context>
    <name>PlayerButtons</name>
    <message>
        <source>Audio track</source>
        <translation>Pista de audio</translation>
    </message>
    <message>
        <source>Track %1</source>
        <translation>Pista %1</translation>
    </message>
    <message>
        <source>Shuffle is on</source>
        <translation>Aleatorio activado</translation>
    </message>
    <message>
        <source>Shuffle is off</source>
        <translation>Aleatorio desactivado</translation>
    </message>
    <message>
        <source>Previous</source>
        <translation>Anterior</translation>
    </message>
    <message>
        <source>Play</source>
        <translation>Reproducir</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pausa</translation>
    </message>
    <message>
        <source>Next</source>
        <translation>Siguiente</translation>
    </message>
    <message>
        <source>Repeat is off</source>
        <translation>Repetición desactivada</translation>
    </message>
    <message>
        <source>Repeat this title</source>
        <translation>Repetir esta pista</translation>
    </message>
    <message>
        <source>Repeat all</source>
        <translation>Repetir todo</translation>
    </message>
    <message>
        <source>Stop</source>
        <translation>Detener</translation>
    </message>
</context>
<context>
    <name>PlayerPage</name>
    <message>
        <source>Loading…</source>
        <translation>Cargando…</translation>
    </message>
    <message>
        <source>Paused</source>
        <translation>En pausa</translation>
    </message>
    <message>
        <source>Ends at %1</source>
        <translation>Termina: %1</translation>
    </message>
    <message>
        <source>Next: %1</source>
        <translation>Siguiente: %1</translation>
    </message>
</context>
<context>
    <name>Prefs</name>
    <message>
        <source>The setting couldn’t be saved</source>
        <translation>No se pudo guardar el ajuste</translation>
    </message>
</context>
<context>
    <name>RebootDialog</name>
    <message>
        <source>Restarting…</source>
        <translation>Reiniciando…</translation>
    </message>
    <message>
        <source>Restart Velmo?</source>
        <translation>¿Reiniciar Velmo?</translation>
    </message>
    <message>
        <source>Whatever is playing will stop.</source>
        <translation>Se detendrá lo que se esté reproduciendo.</translation>
    </message>
    <message>
        <source>Not now</source>
        <translation>Ahora no</translation>
    </message>
    <message>
        <source>Restart</source>
        <translation>Reiniciar</translation>
    </message>
</context>
<context>
    <name>Recordings</name>
    <message>
        <source>Recorded</source>
        <translation>Grabadas</translation>
    </message>
    <message>
        <source>Planned</source>
        <translation>Programadas</translation>
    </message>
</context>
<context>
    <name>RecordingsPage</name>
    <message>
        <source>Clashes with another</source>
        <translation>Coincide con otra</translation>
    </message>
    <message>
        <source>Channel missing</source>
        <translation>Falta el canal</translation>
    </message>
    <message>
        <source>Recording now</source>
        <translation>Grabando ahora</translation>
    </message>
    <message>
        <source>Recordings</source>
        <translation>Grabaciones</translation>
    </message>
    <message>
        <source>No program information</source>
        <translation>Sin información del programa</translation>
    </message>
</context>
<context>
    <name>RegionMenu</name>
    <message>
        <source>Language</source>
        <translation>Idioma</translation>
    </message>
    <message>
        <source>The language of menus and messages.</source>
        <translation>El idioma de los menús y mensajes.</translation>
    </message>
    <message>
        <source>Newfoundland</source>
        <translation>Terranova</translation>
    </message>
    <message>
        <source>Atlantic</source>
        <translation>Atlántico</translation>
    </message>
    <message>
        <source>Puerto Rico</source>
        <translation>Puerto Rico</translation>
    </message>
    <message>
        <source>Eastern</source>
        <translation>Este</translation>
    </message>
    <message>
        <source>Central</source>
        <translation>Centro</translation>
    </message>
    <message>
        <source>Saskatchewan</source>
        <translation>Saskatchewan</translation>
    </message>
    <message>
        <source>Mountain</source>
        <translation>Montaña</translation>
    </message>
    <message>
        <source>Arizona</source>
        <translation>Arizona</translation>
    </message>
    <message>
        <source>Pacific</source>
        <translation>Pacífico</translation>
    </message>
    <message>
        <source>Alaska</source>
        <translation>Alaska</translation>
    </message>
    <message>
        <source>Hawaii</source>
        <translation>Hawái</translation>
    </message>
    <message>
        <source>Time zone</source>
        <translation>Zona horaria</translation>
    </message>
    <message>
        <source>The clock sets itself from the internet.</source>
        <translation>El reloj se ajusta solo por internet.</translation>
    </message>
    <message>
        <source>Find automatically</source>
        <translation>Detectar automáticamente</translation>
    </message>
    <message>
        <source>That needs an internet connection</source>
        <translation>Se necesita conexión a internet</translation>
    </message>
    <message>
        <source>24-hour clock</source>
        <translation>Reloj de 24 horas</translation>
    </message>
    <message>
        <source>Eight in the evening is shown as %1.</source>
        <translation>Las ocho de la noche se muestran así: %1</translation>
    </message>
</context>
<context>
    <name>ScanPage</name>
    <message>
        <source>Scan for channels</source>
        <translation>Buscar canales</translation>
    </message>
    <message>
        <source>How does TV reach you? The channels found will replace your present ones.</source>
        <translation>¿Cómo recibes la TV? Los canales encontrados reemplazarán a los actuales.</translation>
    </message>
    <message>
        <source>How does TV reach you? Velmo looks for all the channels that it can receive.</source>
        <translation>¿Cómo recibes la TV? Velmo busca todos los canales que puede recibir.</translation>
    </message>
    <message>
        <source>Scanning…</source>
        <translation>Buscando…</translation>
    </message>
    <message>
        <source>Channels appear as they are found. This won’t take long.</source>
        <translation>Los canales aparecen a medida que se encuentran. No tardará mucho.</translation>
    </message>
    <message>
        <source>Paused</source>
        <translation>En pausa</translation>
    </message>
    <message>
        <source>The scan goes on from here when you resume it.</source>
        <translation>La búsqueda seguirá desde aquí cuando la reanudes.</translation>
    </message>
    <message>
        <source>One channel</source>
        <translation>Un canal</translation>
    </message>
    <message>
        <source>%1 channels</source>
        <translation>%1 canales</translation>
    </message>
    <message>
        <source>All set. Start watching, or pick a channel from the list.</source>
        <translation>Todo listo. Empieza a ver o elige un canal de la lista.</translation>
    </message>
    <message>
        <source>No channels</source>
        <translation>Sin canales</translation>
    </message>
    <message>
        <source>Check that the antenna or cable is plugged in. An antenna does best high up and near a window.</source>
        <translation>Revisa que la antena o el cable estén conectados. Una antena funciona mejor en alto y cerca de una ventana.</translation>
    </message>
    <message>
        <source>Stop the scan?</source>
        <translation>¿Detener la búsqueda?</translation>
    </message>
    <message>
        <source>What it has found so far won’t be kept.</source>
        <translation>Lo encontrado hasta ahora no se guardará.</translation>
    </message>
    <message>
        <source>Keep scanning</source>
        <translation>Seguir buscando</translation>
    </message>
    <message>
        <source>Stop</source>
        <translation>Detener</translation>
    </message>
    <message>
        <source>The channels couldn’t be saved</source>
        <translation>No se pudieron guardar los canales</translation>
    </message>
    <message>
        <source>Channel scan</source>
        <translation>Búsqueda de canales</translation>
    </message>
    <message>
        <source>Nothing found yet</source>
        <translation>Nada por ahora</translation>
    </message>
    <message>
        <source>One channel found</source>
        <translation>Un canal encontrado</translation>
    </message>
    <message>
        <source>%1 channels found</source>
        <translation>%1 canales encontrados</translation>
    </message>
    <message>
        <source>%1%</source>
        <translation>%1&#xa0;%</translation>
    </message>
    <message>
        <source>Resume</source>
        <translation>Reanudar</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pausar</translation>
    </message>
    <message>
        <source>Watch TV</source>
        <translation>Ver TV</translation>
    </message>
    <message>
        <source>The tuning adapter offers none. Your cable operator can tell you why.</source>
        <translation>El adaptador no ofrece ninguno. Tu compañía de cable puede decirte por qué.</translation>
    </message>
    <message>
        <source>Tuning adapter</source>
        <translation>Adaptador de TV</translation>
    </message>
    <message>
        <source>Choose your cable operator’s adapter. It appears here when it is switched on and on the same network as Velmo.</source>
        <translation>Elige el adaptador de tu compañía de cable. Aparece aquí si está encendido y en la misma red que Velmo.</translation>
    </message>
    <message>
        <source>You have hidden all that was found. “Watch TV” lets you show it again.</source>
        <translation>Has ocultado todo. Con “Ver TV” puedes volver a mostrarlo.</translation>
    </message>
    <message>
        <source>One of them is hidden.</source>
        <translation>Uno de ellos está oculto.</translation>
    </message>
    <message>
        <source>%1 of them are hidden.</source>
        <translation>%1 de ellos están ocultos.</translation>
    </message>
    <message>
        <source>Set up later</source>
        <translation>Configurar más tarde</translation>
    </message>
</context>
<context>
    <name>ServicePage</name>
    <message>
        <source>Service</source>
        <translation>Servicio técnico</translation>
    </message>
    <message>
        <source>Change these settings only when support asks you to.</source>
        <translation>Cambia estos ajustes solo si te lo pide el servicio técnico.</translation>
    </message>
    <message>
        <source>Log</source>
        <translation>Registro</translation>
    </message>
    <message>
        <source>Problems only</source>
        <translation>Solo problemas</translation>
    </message>
    <message>
        <source>Normal</source>
        <translation>Normal</translation>
    </message>
    <message>
        <source>Detailed</source>
        <translation>Detallado</translation>
    </message>
    <message>
        <source>Playback details over video</source>
        <translation>Datos técnicos sobre el video</translation>
    </message>
    <message>
        <source>Watchdog (from the next start)</source>
        <translation>Supervisor (desde el próximo inicio)</translation>
    </message>
    <message>
        <source>Restart into recovery</source>
        <translation>Reiniciar en modo de recuperación</translation>
    </message>
    <message>
        <source>Running for</source>
        <translation>Tiempo encendido</translation>
    </message>
</context>
<context>
    <name>SettingsPage</name>
    <message>
        <source>Settings</source>
        <translation>Configuración</translation>
    </message>
    <message>
        <source>Display and 3D</source>
        <translation>Pantalla y 3D</translation>
    </message>
    <message>
        <source>Sound</source>
        <translation>Sonido</translation>
    </message>
    <message>
        <source>Time and language</source>
        <translation>Hora e idioma</translation>
    </message>
    <message>
        <source>Parental control</source>
        <translation>Control parental</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Red</translation>
    </message>
    <message>
        <source>Devices</source>
        <translation>Dispositivos</translation>
    </message>
    <message>
        <source>About</source>
        <translation>Acerca de</translation>
    </message>
    <message>
        <source>Channels</source>
        <translation>Canales</translation>
    </message>
    <message>
        <source>“%1” is as good as new</source>
        <translation>“%1” quedó como nueva</translation>
    </message>
    <message>
        <source>Reset “%1”?</source>
        <translation>¿Restablecer “%1”?</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>Reset</source>
        <translation>Restablecer</translation>
    </message>
    <message>
        <source>Reset this app</source>
        <translation>Restablecer esta app</translation>
    </message>
    <message>
        <source>Its settings and all it has saved will be erased.</source>
        <translation>Se borrarán sus ajustes y todo lo que guardó.</translation>
    </message>
</context>
<context>
    <name>SetupPage</name>
    <message>
        <source>Welcome</source>
        <translation>¡Hola!</translation>
    </message>
    <message>
        <source>Choose your language. Setting up takes about a minute.</source>
        <translation>Elige tu idioma. La configuración toma cerca de un minuto.</translation>
    </message>
    <message>
        <source>Picture</source>
        <translation>Imagen</translation>
    </message>
    <message>
        <source>Choose a resolution. The highest gives the sharpest picture.</source>
        <translation>Elige una resolución. La más alta da la imagen más nítida.</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Red</translation>
    </message>
    <message>
        <source>A network brings you updates, the right time, and your phone as a remote.</source>
        <translation>Con una red tienes actualizaciones, la hora exacta y tu teléfono como control.</translation>
    </message>
    <message>
        <source>Channels</source>
        <translation>Canales</translation>
    </message>
    <message>
        <source>Step %1 of %2</source>
        <translation>Paso %1 de %2</translation>
    </message>
    <message>
        <source>Continue</source>
        <translation>Continuar</translation>
    </message>
    <message>
        <source>Wi-Fi</source>
        <translation>Wi-Fi</translation>
    </message>
    <message>
        <source>Network cable</source>
        <translation>Cable de red</translation>
    </message>
    <message>
        <source>Keep the current connection</source>
        <translation>Conservar la conexión actual</translation>
    </message>
    <message>
        <source>Set up later</source>
        <translation>Configurar más tarde</translation>
    </message>
    <message>
        <source>How does TV reach you? Velmo looks for all the channels that it can receive.</source>
        <translation>¿Cómo recibes la TV? Velmo busca todos los canales que puede recibir.</translation>
    </message>
</context>
<context>
    <name>SoundMenu</name>
    <message>
        <source>Button sounds</source>
        <translation>Sonido de los botones</translation>
    </message>
    <message>
        <source>The tap you hear when you press a button. It is silent while something plays.</source>
        <translation>El toque que oyes al presionar un botón. No suena durante la reproducción.</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Desactivado</translation>
    </message>
    <message>
        <source>Quiet</source>
        <translation>Bajo</translation>
    </message>
    <message>
        <source>Medium</source>
        <translation>Medio</translation>
    </message>
    <message>
        <source>Loud</source>
        <translation>Alto</translation>
    </message>
    <message>
        <source>Live TV audio</source>
        <translation>Audio de la TV en vivo</translation>
    </message>
    <message>
        <source>Chosen first when a program has several audio tracks.</source>
        <translation>Se elige primero cuando un programa tiene varias pistas de audio.</translation>
    </message>
</context>
<context>
    <name>SourceMenu</name>
    <message>
        <source>Antenna</source>
        <translation>Antena</translation>
    </message>
    <message>
        <source>Cable</source>
        <translation>Cable</translation>
    </message>
    <message>
        <source>Tuning adapter</source>
        <translation>Adaptador de TV</translation>
    </message>
</context>
<context>
    <name>StoragePage</name>
    <message>
        <source>Storage</source>
        <translation>Almacenamiento</translation>
    </message>
    <message>
        <source>%1 free</source>
        <translation>%1 libres</translation>
    </message>
    <message>
        <source>Apps take up %1 of %2.</source>
        <translation>Las apps ocupan %1 de %2.</translation>
    </message>
    <message>
        <source>When space runs out, Velmo removes the apps that you haven’t opened for the longest time. Their settings stay.</source>
        <translation>Cuando falta espacio, se quitan las apps que llevas más tiempo sin abrir. Sus ajustes se conservan.</translation>
    </message>
    <message>
        <source>No apps installed</source>
        <translation>No hay apps instaladas</translation>
    </message>
    <message>
        <source>Back</source>
        <translation>Volver</translation>
    </message>
    <message>
        <source>Web data</source>
        <translation>Datos web</translation>
    </message>
    <message>
        <source>Clear web data?</source>
        <translation>¿Borrar los datos web?</translation>
    </message>
    <message>
        <source>The websites that you have opened forget you, so you have to log in again. Installed apps keep their data.</source>
        <translation>Los sitios web que abriste te olvidan y tendrás que iniciar sesión de nuevo. Las apps instaladas conservan sus datos.</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>Clear</source>
        <translation>Borrar</translation>
    </message>
</context>
<context>
    <name>SwitchRow</name>
    <message>
        <source>On</source>
        <translation>Activado</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Desactivado</translation>
    </message>
</context>
<context>
    <name>UpdatePage</name>
    <message>
        <source>Downloading the update…</source>
        <translation>Descargando la actualización…</translation>
    </message>
    <message>
        <source>You can keep watching in the meantime.</source>
        <translation>Mientras tanto, puedes seguir viendo.</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Cancelar</translation>
    </message>
    <message>
        <source>The update is ready</source>
        <translation>La actualización está lista</translation>
    </message>
    <message>
        <source>Velmo restarts to install it.</source>
        <translation>Velmo se reiniciará para instalarla.</translation>
    </message>
    <message>
        <source>Install now</source>
        <translation>Instalar ahora</translation>
    </message>
    <message>
        <source>An update is available</source>
        <translation>Hay una actualización disponible</translation>
    </message>
    <message>
        <source>Download</source>
        <translation>Descargar</translation>
    </message>
    <message>
        <source>Velmo is up to date</source>
        <translation>Velmo está actualizado</translation>
    </message>
    <message>
        <source>Check again</source>
        <translation>Buscar de nuevo</translation>
    </message>
    <message>
        <source>Couldn’t check for updates</source>
        <translation>No se pudieron buscar actualizaciones</translation>
    </message>
    <message>
        <source>Check your network and try again.</source>
        <translation>Revisa tu red e inténtalo de nuevo.</translation>
    </message>
    <message>
        <source>Try again</source>
        <translation>Reintentar</translation>
    </message>
    <message>
        <source>The download failed</source>
        <translation>Falló la descarga</translation>
    </message>
    <message>
        <source>The connection broke, the file was damaged, or there is too little room.</source>
        <translation>Se cortó la conexión, el archivo estaba dañado o falta espacio.</translation>
    </message>
    <message>
        <source>Checking for updates…</source>
        <translation>Buscando actualizaciones…</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Cerrar</translation>
    </message>
    <message>
        <source>You have version %1.</source>
        <translation>Tienes la versión %1.</translation>
    </message>
    <message>
        <source>Installing the update…</source>
        <translation>Instalando la actualización…</translation>
    </message>
    <message>
        <source>Don’t unplug Velmo.</source>
        <translation>No desconectes Velmo.</translation>
    </message>
    <message>
        <source>Software update</source>
        <translation>Actualización de software</translation>
    </message>
    <message>
        <source>Version %1 is ready to download.</source>
        <translation>La versión %1 está lista para descargarse.</translation>
    </message>
</context>
<context>
    <name>Updates</name>
    <message>
        <source>An update is ready to install in Settings</source>
        <translation>Hay una actualización lista en Configuración</translation>
    </message>
    <message>
        <source>The update couldn’t be downloaded</source>
        <translation>No se pudo descargar la actualización</translation>
    </message>
</context>
<context>
    <name>WifiPage</name>
    <message>
        <source>Password for “%1”</source>
        <translation>Contraseña de “%1”</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Ninguna</translation>
    </message>
    <message>
        <source>Name of the network</source>
        <translation>Nombre de la red</translation>
    </message>
    <message>
        <source>Enter a name.</source>
        <translation>Ingresa un nombre.</translation>
    </message>
    <message>
        <source>Security</source>
        <translation>Seguridad</translation>
    </message>
    <message>
        <source>Wi-Fi</source>
        <translation>Wi-Fi</translation>
    </message>
    <message>
        <source>Looking for networks…</source>
        <translation>Buscando redes…</translation>
    </message>
    <message>
        <source>Choose your network. Its name and password are often printed on the router.</source>
        <translation>Elige tu red. Su nombre y contraseña suelen estar impresos en el router.</translation>
    </message>
    <message>
        <source>No network is in range. Move Velmo closer to the router, or use a cable.</source>
        <translation>No hay redes al alcance. Acerca Velmo al router o usa un cable.</translation>
    </message>
    <message>
        <source>Hidden network</source>
        <translation>Red oculta</translation>
    </message>
    <message>
        <source>Connected</source>
        <translation>Conectado</translation>
    </message>
</context>
<context>
    <name>velmo::AppManager</name>
    <message>
        <source>File Browser</source>
        <translation>Archivos</translation>
    </message>
    <message>
        <source>Connect to your media via USB or network storage drive</source>
        <translation>Accede a tus archivos en una unidad USB o de red</translation>
    </message>
</context>
<context>
    <name>velmo::Edta</name>
    <message>
        <source>EDTA device not registered</source>
        <translation>El adaptador de TV no está registrado</translation>
    </message>
    <message>
        <source>Tune Error</source>
        <translation>Error de sintonía</translation>
    </message>
    <message>
        <source>Failed to tune to requested channel</source>
        <translation>No se pudo sintonizar el canal solicitado</translation>
    </message>
    <message>
        <source>Requested channel missing, tuned to next available channel</source>
        <translation>Ese canal no existe; se sintonizó el siguiente disponible</translation>
    </message>
</context>
<context>
    <name>velmo::LiveTvDatabase</name>
    <message>
        <source>No Title</source>
        <translation>Sin título</translation>
    </message>
    <message>
        <source>No Detailed Information</source>
        <translation>Sin información detallada</translation>
    </message>
</context>
</TS>
