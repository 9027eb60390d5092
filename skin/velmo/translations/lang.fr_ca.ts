<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="fr_CA" sourcelanguage="en_US">
<context>
    <name>AboutMenu</name>
    <message>
        <source>Erasing everything…</source>
        <translation>Effacement en cours…</translation>
    </message>
    <message>
        <source>Erase everything?</source>
        <translation>Tout effacer?</translation>
    </message>
    <message>
        <source>Settings, channels and apps will be removed for good. Your USB drives are not touched.</source>
        <translation>Les réglages, les chaînes et les applis seront supprimés pour de bon. Vos clés USB restent intactes.</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>Erase</source>
        <translation>Effacer</translation>
    </message>
    <message>
        <source>Software update</source>
        <translation>Mise à jour du logiciel</translation>
    </message>
    <message>
        <source>Downloading</source>
        <translation>Téléchargement</translation>
    </message>
    <message>
        <source>Available</source>
        <translation>Disponible</translation>
    </message>
    <message>
        <source>Early updates</source>
        <translation>Mises à jour en primeur</translation>
    </message>
    <message>
        <source>Get new versions before they are finished. They may have flaws.</source>
        <translation>Recevez les nouvelles versions avant leur sortie. Elles peuvent avoir des défauts.</translation>
    </message>
    <message>
        <source>Restart</source>
        <translation>Redémarrer</translation>
    </message>
    <message>
        <source>Factory reset</source>
        <translation>Rétablir les réglages d’usine</translation>
    </message>
    <message>
        <source>Returns Velmo to the way it came out of the box.</source>
        <translation>Remet Velmo dans son état d’origine.</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>Model</source>
        <translation>Modèle</translation>
    </message>
    <message>
        <source>Serial number</source>
        <translation>Numéro de série</translation>
    </message>
</context>
<context>
    <name>Adapter</name>
    <message>
        <source>The tuning adapter was not found</source>
        <translation>L’adaptateur télé est introuvable</translation>
    </message>
    <message>
        <source>The tuning adapter didn’t answer</source>
        <translation>L’adaptateur télé n’a pas répondu</translation>
    </message>
</context>
<context>
    <name>AdapterMenu</name>
    <message>
        <source>Choose another source</source>
        <translation>Choisir une autre source</translation>
    </message>
    <message>
        <source>Looking for adapters…</source>
        <translation>Recherche d’adaptateurs…</translation>
    </message>
</context>
<context>
    <name>AddressPage</name>
    <message>
        <source>An address looks like 192.168.1.20.</source>
        <translation>Une adresse ressemble à 192.168.1.20.</translation>
    </message>
    <message>
        <source>IP address</source>
        <translation>Adresse IP</translation>
    </message>
    <message>
        <source>Enter addresses by hand only if your network requires it.</source>
        <translation>N’entrez les adresses à la main que si votre réseau l’exige.</translation>
    </message>
    <message>
        <source>Automatic</source>
        <translation>Automatique</translation>
    </message>
    <message>
        <source>Subnet mask</source>
        <translation>Masque de sous-réseau</translation>
    </message>
    <message>
        <source>Router</source>
        <translation>Routeur</translation>
    </message>
    <message>
        <source>DNS server</source>
        <translation>Serveur DNS</translation>
    </message>
    <message>
        <source>Connect</source>
        <translation>Se connecter</translation>
    </message>
    <message>
        <source>Wi-Fi always gets its addresses automatically.</source>
        <translation>Le Wi-Fi obtient toujours ses adresses automatiquement.</translation>
    </message>
</context>
<context>
    <name>AlertStrip</name>
    <message>
        <source>Emergency alert</source>
        <translation>Alerte d’urgence</translation>
    </message>
    <message>
        <source>Channel %1 comes back when it is over.</source>
        <translation>La chaîne %1 reviendra à la fin de l’alerte.</translation>
    </message>
</context>
<context>
    <name>AppDetailsPage</name>
    <message>
        <source>A developer put this app on your Velmo to try it out.</source>
        <translation>Un développeur a placé cette appli sur votre Velmo pour l’essayer.</translation>
    </message>
    <message>
        <source>This app isn’t in the catalog right now, so it can’t be opened.</source>
        <translation>Cette appli n’est pas au catalogue en ce moment; elle ne peut donc pas s’ouvrir.</translation>
    </message>
    <message>
        <source>Built in</source>
        <translation>Intégrée</translation>
    </message>
    <message>
        <source>Version %1</source>
        <translation>Version %1</translation>
    </message>
    <message>
        <source>Takes up %1</source>
        <translation>Occupe %1</translation>
    </message>
    <message>
        <source>%1 to download</source>
        <translation>%1 à télécharger</translation>
    </message>
    <message>
        <source>Installing…</source>
        <translation>Installation…</translation>
    </message>
    <message>
        <source>Install</source>
        <translation>Installer</translation>
    </message>
    <message>
        <source>Update</source>
        <translation>Mettre à jour</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>Ouvrir</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>Settings</source>
        <translation>Réglages</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Supprimer</translation>
    </message>
    <message>
        <source>Downloading, %1%. It goes on if you leave.</source>
        <translation>Téléchargement, %1&#xa0;%. Il continue si vous quittez.</translation>
    </message>
    <message>
        <source>Checking and unpacking…</source>
        <translation>Vérification et décompression…</translation>
    </message>
</context>
<context>
    <name>AppPage</name>
    <message>
        <source>“%1” doesn’t work</source>
        <translation>«&#xa0;%1&#xa0;» ne fonctionne pas</translation>
    </message>
    <message>
        <source>The app has a fault and was closed. An update from its maker may fix it.</source>
        <translation>L’appli a un défaut et a été fermée. Une mise à jour de son éditeur pourrait le corriger.</translation>
    </message>
</context>
<context>
    <name>Apps</name>
    <message>
        <source>“%1” was removed</source>
        <translation>«&#xa0;%1&#xa0;» a été supprimée</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Supprimer</translation>
    </message>
    <message>
        <source>Remove app only</source>
        <translation>L’appli seulement</translation>
    </message>
    <message>
        <source>Remove “%1”?</source>
        <translation>Supprimer «&#xa0;%1&#xa0;»?</translation>
    </message>
    <message>
        <source>A developer put this app here. The catalog can’t bring it back.</source>
        <translation>Un développeur a placé cette appli ici. Le catalogue ne peut pas la rétablir.</translation>
    </message>
    <message>
        <source>Its settings and all it has saved go with it, unless you keep them for a later install.</source>
        <translation>Ses réglages et ses sauvegardes partent avec elle, sauf si vous les gardez pour une prochaine installation.</translation>
    </message>
    <message>
        <source>You can install it again from the catalog.</source>
        <translation>Vous pourrez la réinstaller à partir du catalogue.</translation>
    </message>
    <message>
        <source>%1 KB</source>
        <translation>%1 ko</translation>
    </message>
    <message>
        <source>%1 MB</source>
        <translation>%1 Mo</translation>
    </message>
    <message>
        <source>%1 GB</source>
        <translation>%1 Go</translation>
    </message>
    <message>
        <source>It is no longer offered, or the catalog can’t be reached right now.</source>
        <translation>Elle n’est plus offerte, ou le catalogue est inaccessible pour le moment.</translation>
    </message>
    <message>
        <source>Its settings can’t be stored. Remove an app to make room, and try again.</source>
        <translation>Ses réglages ne peuvent pas être enregistrés. Supprimez une appli pour faire de la place, puis réessayez.</translation>
    </message>
    <message>
        <source>It is a kind of app that this version of Velmo can’t run.</source>
        <translation>Cette version de Velmo ne peut pas ouvrir ce type d’appli.</translation>
    </message>
    <message>
        <source>There isn’t enough free space for it.</source>
        <translation>Il n’y a pas assez d’espace libre.</translation>
    </message>
    <message>
        <source>The download didn’t finish. Check your network and try again.</source>
        <translation>Le téléchargement n’a pas abouti. Vérifiez votre réseau et réessayez.</translation>
    </message>
    <message>
        <source>It isn’t what its maker signed, so it may have been tampered with. Nothing was installed.</source>
        <translation>Ce n’est pas ce que son éditeur a signé&#xa0;: elle a peut-être été altérée. Rien n’a été installé.</translation>
    </message>
    <message>
        <source>Its package is damaged, or there is no room to unpack it. Nothing was installed.</source>
        <translation>Son paquet est endommagé, ou la place manque pour le décompresser. Rien n’a été installé.</translation>
    </message>
    <message>
        <source>Something went wrong. Try again, and restart Velmo if that doesn’t help.</source>
        <translation>Un problème est survenu. Réessayez, puis redémarrez Velmo au besoin.</translation>
    </message>
    <message>
        <source>Can’t open “%1”</source>
        <translation>Impossible d’ouvrir «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>Can’t remove “%1”</source>
        <translation>Impossible de supprimer «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>Can’t update “%1”</source>
        <translation>Impossible de mettre à jour «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>Can’t install “%1”</source>
        <translation>Impossible d’installer «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>“%1” is ready</source>
        <translation>«&#xa0;%1&#xa0;» est prête</translation>
    </message>
    <message>
        <source>“%1” was removed to make room</source>
        <translation>«&#xa0;%1&#xa0;» a été supprimée pour faire de la place</translation>
    </message>
</context>
<context>
    <name>AppsPage</name>
    <message>
        <source>Apps</source>
        <translation>Applis</translation>
    </message>
    <message>
        <source>Storage</source>
        <translation>Stockage</translation>
    </message>
    <message>
        <source>Looking for apps…</source>
        <translation>Recherche d’applis…</translation>
    </message>
    <message>
        <source>Can’t reach the app catalog</source>
        <translation>Le catalogue est inaccessible</translation>
    </message>
    <message>
        <source>Check your network. Your apps are back as soon as Velmo is online.</source>
        <translation>Vérifiez votre réseau. Vos applis reviendront dès que Velmo sera en ligne.</translation>
    </message>
    <message>
        <source>See what your apps take up, and remove them.</source>
        <translation>Voyez la place que prennent vos applis, et supprimez-en.</translation>
    </message>
    <message>
        <source>An update is waiting.</source>
        <translation>Une mise à jour vous attend.</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Détails</translation>
    </message>
</context>
<context>
    <name>Banner</name>
    <message>
        <source>Live TV</source>
        <translation>Télé en direct</translation>
    </message>
    <message>
        <source>No program information</source>
        <translation>Aucune information sur l’émission</translation>
    </message>
    <message>
        <source>Next: %1</source>
        <translation>À suivre&#xa0;: %1</translation>
    </message>
    <message>
        <source>Change channel</source>
        <translation>Changer de chaîne</translation>
    </message>
    <message>
        <source>Unlock</source>
        <translation>Déverrouiller</translation>
    </message>
    <message>
        <source>All channels</source>
        <translation>Toutes les chaînes</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Options</translation>
    </message>
    <message>
        <source>Guide</source>
        <translation>Guide</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Détails</translation>
    </message>
</context>
<context>
    <name>ChannelList</name>
    <message>
        <source>Channels</source>
        <translation>Chaînes</translation>
    </message>
    <message>
        <source>%1 of %2</source>
        <translation>%1 sur %2</translation>
    </message>
    <message>
        <source>Page up</source>
        <translation>Page précédente</translation>
    </message>
    <message>
        <source>Page down</source>
        <translation>Page suivante</translation>
    </message>
</context>
<context>
    <name>ChannelsMenu</name>
    <message>
        <source>Scan for channels</source>
        <translation>Rechercher des chaînes</translation>
    </message>
    <message>
        <source>Scan again when you have moved the antenna, or when channels are missing.</source>
        <translation>Relancez la recherche si vous avez déplacé l’antenne ou s’il manque des chaînes.</translation>
    </message>
    <message>
        <source>Antenna</source>
        <translation>Antenne</translation>
    </message>
    <message>
        <source>Cable</source>
        <translation>Câble</translation>
    </message>
    <message>
        <source>Edit channels</source>
        <translation>Modifier les chaînes</translation>
    </message>
    <message>
        <source>Hide the channels that you never watch.</source>
        <translation>Masquez les chaînes que vous ne regardez jamais.</translation>
    </message>
    <message>
        <source>%1 of %2 shown</source>
        <translation>%1 sur %2 affichées</translation>
    </message>
    <message>
        <source>Tuning adapter</source>
        <translation>Adaptateur télé</translation>
    </message>
</context>
<context>
    <name>Clock</name>
    <message>
        <source>%1 AM</source>
        <translation>%1 a.m.</translation>
    </message>
    <message>
        <source>%1 PM</source>
        <translation>%1 p.m.</translation>
    </message>
    <message>
        <source>dddd, MMMM d</source>
        <extracomment>A date format of Qt, such as &quot;Monday, March 2&quot;.</extracomment>
        <translation>dddd d MMMM</translation>
    </message>
</context>
<context>
    <name>ConnectingDialog</name>
    <message>
        <source>Couldn’t connect</source>
        <translation>Connexion impossible</translation>
    </message>
    <message>
        <source>Check that the cable is plugged in and the router is on.</source>
        <translation>Vérifiez que le câble est branché et que le routeur est allumé.</translation>
    </message>
    <message>
        <source>Connecting to “%1”…</source>
        <translation>Connexion à «&#xa0;%1&#xa0;»…</translation>
    </message>
    <message>
        <source>Connecting…</source>
        <translation>Connexion…</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Fermer</translation>
    </message>
    <message>
        <source>The password is wrong</source>
        <translation>Le mot de passe est incorrect</translation>
    </message>
    <message>
        <source>It is often printed on the router. Capitals matter.</source>
        <translation>Il est souvent imprimé sur le routeur. Les majuscules comptent.</translation>
    </message>
    <message>
        <source>Check the network’s name, and that the router is on and not too far away.</source>
        <translation>Vérifiez le nom du réseau, et que le routeur est allumé et pas trop loin.</translation>
    </message>
    <message>
        <source>Try again</source>
        <translation>Réessayer</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
</context>
<context>
    <name>DetailsPage</name>
    <message>
        <source>Watch</source>
        <translation>Regarder</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Fermer</translation>
    </message>
    <message>
        <source>Read on</source>
        <translation>Lire la suite</translation>
    </message>
</context>
<context>
    <name>DevicesMenu</name>
    <message>
        <source>Name</source>
        <translation>Nom</translation>
    </message>
    <message>
        <source>Phones on your network find this Velmo by its name.</source>
        <translation>Les téléphones de votre réseau trouvent ce Velmo par son nom.</translation>
    </message>
    <message>
        <source>Name of this Velmo</source>
        <translation>Nom de ce Velmo</translation>
    </message>
    <message>
        <source>Phone as a remote</source>
        <translation>Téléphone comme télécommande</translation>
    </message>
    <message>
        <source>Connect Velmo to your network first.</source>
        <translation>Connectez d’abord Velmo à votre réseau.</translation>
    </message>
    <message>
        <source>USB drives</source>
        <translation>Clés et disques USB</translation>
    </message>
    <message>
        <source>Drives appear under Media as soon as you plug them in.</source>
        <translation>Les clés apparaissent dans Médias dès que vous les branchez.</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Aucune</translation>
    </message>
    <message>
        <source>Control Velmo and type text from your phone.</source>
        <translation>Contrôlez Velmo et tapez du texte depuis votre téléphone.</translation>
    </message>
    <message>
        <source>Join the same network with your phone, open its remote app and choose “%1”.</source>
        <translation>Connectez votre téléphone au même réseau, ouvrez son appli de télécommande et choisissez «&#xa0;%1&#xa0;».</translation>
    </message>
</context>
<context>
    <name>Dialog</name>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
</context>
<context>
    <name>Display</name>
    <message>
        <source>Full HD</source>
        <translation>Pleine HD</translation>
    </message>
    <message>
        <source>HD</source>
        <translation>HD</translation>
    </message>
    <message>
        <source>Standard</source>
        <translation>Standard</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Désactivé</translation>
    </message>
    <message>
        <source>Side by side</source>
        <translation>Côte à côte</translation>
    </message>
    <message>
        <source>Top and bottom</source>
        <translation>Haut et bas</translation>
    </message>
    <message>
        <source>The picture format couldn’t be changed</source>
        <translation>Impossible de changer le format de l’image</translation>
    </message>
</context>
<context>
    <name>DisplayMenu</name>
    <message>
        <source>Resolution</source>
        <translation>Résolution</translation>
    </message>
    <message>
        <source>Only the resolutions that your TV can show are offered.</source>
        <translation>Seules les résolutions que votre téléviseur peut afficher sont proposées.</translation>
    </message>
    <message>
        <source>3D</source>
        <translation>3D</translation>
    </message>
    <message>
        <source>Choose the format of your 3D movie. After a restart, 3D is off again.</source>
        <translation>Choisissez le format de votre film 3D. La 3D se désactive au redémarrage.</translation>
    </message>
    <message>
        <source>Your TV doesn’t offer 3D at this resolution.</source>
        <translation>Votre téléviseur n’offre pas la 3D à cette résolution.</translation>
    </message>
    <message>
        <source>Stretch narrow video</source>
        <translation>Étirer les vidéos étroites</translation>
    </message>
    <message>
        <source>Fills the screen with 4:3 video instead of showing bars at its sides. Applies from the next video.</source>
        <translation>Remplit l’écran avec les vidéos 4:3, sans bandes sur les côtés. S’applique dès la prochaine vidéo.</translation>
    </message>
    <message>
        <source>Aurora</source>
        <translation>Aurore</translation>
    </message>
    <message>
        <source>Ember</source>
        <translation>Braise</translation>
    </message>
    <message>
        <source>Graphite</source>
        <translation>Graphite</translation>
    </message>
    <message>
        <source>Midnight</source>
        <translation>Minuit</translation>
    </message>
    <message>
        <source>Background</source>
        <translation>Arrière-plan</translation>
    </message>
    <message>
        <source>The picture behind the menus.</source>
        <translation>L’image derrière les menus.</translation>
    </message>
    <message>
        <source>Screen saver</source>
        <translation>Écran de veille</translation>
    </message>
    <message>
        <source>Turns the picture off when nothing plays and no button is pressed. Any button brings it back.</source>
        <translation>Éteint l’image quand rien ne joue et qu’aucune touche n’est utilisée. Toute touche la rallume.</translation>
    </message>
    <message>
        <source>After %1 min</source>
        <translation>Après %1&#xa0;min</translation>
    </message>
    <message>
        <source>Never</source>
        <translation>Jamais</translation>
    </message>
</context>
<context>
    <name>EditChannelsPage</name>
    <message>
        <source>One channel has to stay</source>
        <translation>Il faut garder une chaîne</translation>
    </message>
    <message>
        <source>Edit channels</source>
        <translation>Modifier les chaînes</translation>
    </message>
    <message>
        <source>Show or hide this channel</source>
        <translation>Afficher ou masquer cette chaîne</translation>
    </message>
    <message>
        <source>%1 of %2 shown</source>
        <translation>%1 sur %2 affichées</translation>
    </message>
</context>
<context>
    <name>FarewellPage</name>
    <message>
        <source>That didn’t work. Please try again.</source>
        <translation>Cela n’a pas fonctionné. Réessayez.</translation>
    </message>
</context>
<context>
    <name>Folder</name>
    <message>
        <source>The drive was disconnected</source>
        <translation>La clé a été débranchée</translation>
    </message>
    <message>
        <source>Can’t open “%1”. Is its drive connected?</source>
        <translation>Impossible d’ouvrir «&#xa0;%1&#xa0;». Sa clé USB est-elle branchée?</translation>
    </message>
    <message>
        <source>The server has left the network</source>
        <translation>Le serveur a quitté le réseau</translation>
    </message>
    <message>
        <source>Can’t open “%1”. Is its server switched on?</source>
        <translation>Impossible d’ouvrir «&#xa0;%1&#xa0;». Son serveur est-il allumé?</translation>
    </message>
</context>
<context>
    <name>Guide</name>
    <message>
        <source>Yesterday</source>
        <translation>Hier</translation>
    </message>
    <message>
        <source>Today</source>
        <translation>Aujourd’hui</translation>
    </message>
    <message>
        <source>Tomorrow</source>
        <translation>Demain</translation>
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
        <translation>encore %1</translation>
    </message>
</context>
<context>
    <name>GuidePage</name>
    <message>
        <source>The guide fills in by itself, with as much as each station sends.</source>
        <translation>Le guide se remplit tout seul, avec ce que chaque station envoie.</translation>
    </message>
    <message>
        <source>No program information</source>
        <translation>Aucune information sur l’émission</translation>
    </message>
    <message>
        <source>Watch</source>
        <translation>Regarder</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Détails</translation>
    </message>
    <message>
        <source>Back to now</source>
        <translation>Revenir à maintenant</translation>
    </message>
</context>
<context>
    <name>HomePage</name>
    <message>
        <source>Now playing</source>
        <translation>Lecture en cours</translation>
    </message>
    <message>
        <source>Live TV</source>
        <translation>Télé en direct</translation>
    </message>
    <message>
        <source>News, sports and shows from your antenna or cable, as they happen.</source>
        <translation>Nouvelles, sports et émissions par antenne ou par câble, en temps réel.</translation>
    </message>
    <message>
        <source>Guide</source>
        <translation>Guide</translation>
    </message>
    <message>
        <source>See what’s on now, and what’s coming up on every channel.</source>
        <translation>Voyez ce qui joue maintenant et ce qui s’en vient sur chaque chaîne.</translation>
    </message>
    <message>
        <source>Recordings</source>
        <translation>Enregistrements</translation>
    </message>
    <message>
        <source>The shows you saved, ready when you are.</source>
        <translation>Les émissions que vous avez gardées, prêtes quand vous l’êtes.</translation>
    </message>
    <message>
        <source>Media</source>
        <translation>Médias</translation>
    </message>
    <message>
        <source>Your own movies, music and photos, on the big screen.</source>
        <translation>Vos films, votre musique et vos photos, sur grand écran.</translation>
    </message>
    <message>
        <source>Apps</source>
        <translation>Applis</translation>
    </message>
    <message>
        <source>More to watch and listen to, from the services you love.</source>
        <translation>Encore plus à voir et à écouter, grâce à vos services préférés.</translation>
    </message>
    <message>
        <source>Settings</source>
        <translation>Réglages</translation>
    </message>
    <message>
        <source>A software update is waiting for you under About.</source>
        <translation>Une mise à jour vous attend sous À propos.</translation>
    </message>
    <message>
        <source>Picture, sound, language and network, just the way you like them.</source>
        <translation>Image, son, langue et réseau, exactement à votre goût.</translation>
    </message>
    <message>
        <source>Paused</source>
        <translation>En pause</translation>
    </message>
</context>
<context>
    <name>KeepPictureDialog</name>
    <message>
        <source>Keep this picture?</source>
        <translation>Garder cette image?</translation>
    </message>
    <message>
        <source>If you do nothing, the previous one comes back.</source>
        <translation>Si vous ne faites rien, la précédente reviendra.</translation>
    </message>
    <message>
        <source>Go back</source>
        <translation>Rétablir</translation>
    </message>
    <message>
        <source>Keep</source>
        <translation>Garder</translation>
    </message>
</context>
<context>
    <name>Keyboard</name>
    <message>
        <source>You can also type on your phone.</source>
        <translation>Vous pouvez aussi taper sur votre téléphone.</translation>
    </message>
    <message>
        <source>Done</source>
        <translation>Terminé</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>Effacer</translation>
    </message>
    <message>
        <source>Digits 1 to 5</source>
        <translation>Chiffres 1 à 5</translation>
    </message>
    <message>
        <source>Digits 6 to 0</source>
        <translation>Chiffres 6 à 0</translation>
    </message>
</context>
<context>
    <name>Live</name>
    <message>
        <source>Velmo can’t play this sound format</source>
        <translation>Velmo ne peut pas lire ce format audio</translation>
    </message>
</context>
<context>
    <name>LiveMark</name>
    <message>
        <source>LIVE</source>
        <translation>EN DIRECT</translation>
    </message>
</context>
<context>
    <name>LivePage</name>
    <message>
        <source>Track %1</source>
        <translation>Piste %1</translation>
    </message>
    <message>
        <source>Previous channel</source>
        <translation>Chaîne précédente</translation>
    </message>
    <message>
        <source>Audio language</source>
        <translation>Langue audio</translation>
    </message>
    <message>
        <source>Edit channels</source>
        <translation>Modifier les chaînes</translation>
    </message>
    <message>
        <source>Stop live TV</source>
        <translation>Arrêter la télé en direct</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Options</translation>
    </message>
    <message>
        <source>Live TV can’t be paused</source>
        <translation>La télé en direct ne peut pas être mise en pause</translation>
    </message>
    <message>
        <source>3D is on. Turn it off in Settings, Display and 3D.</source>
        <translation>La 3D est activée. Désactivez-la dans Réglages, Affichage et 3D.</translation>
    </message>
</context>
<context>
    <name>MediaPage</name>
    <message>
        <source>Remove shortcut</source>
        <translation>Retirer le raccourci</translation>
    </message>
    <message>
        <source>Add to shortcuts</source>
        <translation>Ajouter aux raccourcis</translation>
    </message>
    <message>
        <source>Sort from A to Z</source>
        <translation>Trier de A à Z</translation>
    </message>
    <message>
        <source>Sort from Z to A</source>
        <translation>Trier de Z à A</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Options</translation>
    </message>
    <message>
        <source>Media</source>
        <translation>Médias</translation>
    </message>
    <message>
        <source>Sources</source>
        <translation>Sources</translation>
    </message>
    <message>
        <source>Press Info on a folder to keep a shortcut to it here.</source>
        <translation>Choisissez un dossier et appuyez sur Info pour en garder un raccourci ici.</translation>
    </message>
    <message>
        <source>Reading the folder…</source>
        <translation>Lecture du dossier…</translation>
    </message>
    <message>
        <source>Nothing to play here</source>
        <translation>Rien à lire ici</translation>
    </message>
    <message>
        <source>This folder holds no movies, music or photos.</source>
        <translation>Ce dossier ne contient ni films, ni musique, ni photos.</translation>
    </message>
    <message>
        <source>One file that Velmo can’t open</source>
        <translation>Un fichier que Velmo ne peut pas ouvrir</translation>
    </message>
    <message>
        <source>%1 files that Velmo can’t open</source>
        <translation>%1 fichiers que Velmo ne peut pas ouvrir</translation>
    </message>
    <message>
        <source>Sorting and shortcuts</source>
        <translation>Tri et raccourcis</translation>
    </message>
    <message>
        <source>%1 of %2</source>
        <translation>%1 sur %2</translation>
    </message>
    <message>
        <source>No drives or servers found</source>
        <translation>Aucune clé ni aucun serveur</translation>
    </message>
    <message>
        <source>Plug a USB drive into your Velmo, or start a media server on your home network, and it appears here.</source>
        <translation>Branchez une clé USB à votre Velmo ou démarrez un serveur multimédia sur votre réseau&#xa0;: ils apparaîtront ici.</translation>
    </message>
</context>
<context>
    <name>MusicCover</name>
    <message>
        <source>Loading…</source>
        <translation>Chargement…</translation>
    </message>
    <message>
        <source>Track %1 of %2</source>
        <translation>Piste %1 sur %2</translation>
    </message>
</context>
<context>
    <name>Network</name>
    <message>
        <source>Connected</source>
        <translation>Connecté</translation>
    </message>
    <message>
        <source>No internet</source>
        <translation>Pas d’Internet</translation>
    </message>
    <message>
        <source>Not connected</source>
        <translation>Non connecté</translation>
    </message>
    <message>
        <source>The network cable is unplugged</source>
        <translation>Le câble réseau est débranché</translation>
    </message>
    <message>
        <source>Wrong password for “%1”</source>
        <translation>Mot de passe incorrect pour «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>“%1” is out of range</source>
        <translation>«&#xa0;%1&#xa0;» est hors de portée</translation>
    </message>
    <message>
        <source>Connected again</source>
        <translation>De nouveau connecté</translation>
    </message>
</context>
<context>
    <name>NetworkMenu</name>
    <message>
        <source>Status</source>
        <translation>État</translation>
    </message>
    <message>
        <source>Wi-Fi</source>
        <translation>Wi-Fi</translation>
    </message>
    <message>
        <source>Choose a wireless network.</source>
        <translation>Choisissez un réseau sans fil.</translation>
    </message>
    <message>
        <source>Network cable</source>
        <translation>Câble réseau</translation>
    </message>
    <message>
        <source>Connect through the cable at the back of your Velmo.</source>
        <translation>Connectez-vous par le câble à l’arrière de votre Velmo.</translation>
    </message>
    <message>
        <source>In use</source>
        <translation>Utilisé</translation>
    </message>
    <message>
        <source>IP address</source>
        <translation>Adresse IP</translation>
    </message>
    <message>
        <source>Most networks hand out addresses automatically.</source>
        <translation>La plupart des réseaux attribuent les adresses automatiquement.</translation>
    </message>
    <message>
        <source>MAC address</source>
        <translation>Adresse MAC</translation>
    </message>
</context>
<context>
    <name>NowAndNext</name>
    <message>
        <source>Next: %1</source>
        <translation>À suivre&#xa0;: %1</translation>
    </message>
</context>
<context>
    <name>ObstacleNotice</name>
    <message>
        <source>This program is locked</source>
        <translation>Cette émission est verrouillée</translation>
    </message>
    <message>
        <source>It is rated %1, which is above your limit. Press OK to enter your PIN.</source>
        <translation>Son classement, %1, dépasse votre limite. Appuyez sur OK pour entrer votre NIP.</translation>
    </message>
    <message>
        <source>No signal on %1</source>
        <translation>Aucun signal sur la chaîne %1</translation>
    </message>
    <message>
        <source>Check the antenna or cable, or try another channel. The picture comes back with the signal.</source>
        <translation>Vérifiez l’antenne ou le câble, ou essayez une autre chaîne. L’image reviendra avec le signal.</translation>
    </message>
    <message>
        <source>%1 is off the air</source>
        <translation>La chaîne %1 n’est pas en ondes</translation>
    </message>
    <message>
        <source>The station isn’t sending this channel right now. If it has moved, a channel scan finds it again.</source>
        <translation>La station ne diffuse pas cette chaîne en ce moment. Si elle a déménagé, une recherche de chaînes la retrouvera.</translation>
    </message>
    <message>
        <source>The tuning adapter is missing</source>
        <translation>L’adaptateur télé est introuvable</translation>
    </message>
    <message>
        <source>Can’t show %1</source>
        <translation>Impossible d’afficher la chaîne %1</translation>
    </message>
    <message>
        <source>Try another channel, and restart Velmo if that doesn’t help.</source>
        <translation>Essayez une autre chaîne, puis redémarrez Velmo si le problème persiste.</translation>
    </message>
    <message>
        <source>Check that it is switched on and on the same network as Velmo. The picture comes back with it.</source>
        <translation>Vérifiez qu’il est allumé et sur le même réseau que Velmo. L’image reviendra avec lui.</translation>
    </message>
    <message>
        <source>Velmo doesn’t know its rating yet. Press OK to enter your PIN.</source>
        <translation>Velmo ne connaît pas encore son classement. Appuyez sur OK pour entrer votre NIP.</translation>
    </message>
</context>
<context>
    <name>OnNow</name>
    <message>
        <source>On now</source>
        <translation>En ce moment</translation>
    </message>
</context>
<context>
    <name>OperaBrowserPage</name>
    <message>
        <source>“%1” stopped working</source>
        <translation>«&#xa0;%1&#xa0;» a cessé de fonctionner</translation>
    </message>
    <message>
        <source>You can open it again.</source>
        <translation>Vous pouvez réessayer.</translation>
    </message>
    <message>
        <source>Can’t open “%1”</source>
        <translation>Impossible d’ouvrir «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>Check your network and try again.</source>
        <translation>Vérifiez votre réseau et réessayez.</translation>
    </message>
    <message>
        <source>Press Back again to leave</source>
        <translation>Appuyez encore sur Retour pour quitter</translation>
    </message>
    <message>
        <source>Opening “%1”…</source>
        <translation>Ouverture de «&#xa0;%1&#xa0;»…</translation>
    </message>
</context>
<context>
    <name>ParentalMenu</name>
    <message>
        <source>Enter the PIN again</source>
        <translation>Confirmez le NIP</translation>
    </message>
    <message>
        <source>That isn’t the same PIN.</source>
        <translation>Ce n’est pas le même NIP.</translation>
    </message>
    <message>
        <source>Choose a PIN</source>
        <translation>Choisissez un NIP</translation>
    </message>
    <message>
        <source>A PIN has four digits.</source>
        <translation>Un NIP a quatre chiffres.</translation>
    </message>
    <message>
        <source>No limit</source>
        <translation>Aucune limite</translation>
    </message>
    <message>
        <source>Up to %1</source>
        <translation>Jusqu’à %1</translation>
    </message>
    <message>
        <source>Lock with a PIN</source>
        <translation>Verrouiller avec un NIP</translation>
    </message>
    <message>
        <source>The PIN protects these limits, the channel list and the factory reset. Turning it off lifts the limits.</source>
        <translation>Le NIP protège ces limites, la liste des chaînes et le retour aux réglages d’usine. Le désactiver lève les limites.</translation>
    </message>
    <message>
        <source>TV shows</source>
        <translation>Émissions</translation>
    </message>
    <message>
        <source>Movies</source>
        <translation>Films</translation>
    </message>
    <message>
        <source>Change PIN</source>
        <translation>Changer le NIP</translation>
    </message>
    <message>
        <source>PIN changed</source>
        <translation>NIP modifié</translation>
    </message>
    <message>
        <source>The highest rating allowed on live TV. Tuning adapters, apps, the internet and your own files are not locked.</source>
        <translation>Le classement le plus élevé permis à la télé en direct. Les adaptateurs télé, les applis, Internet et vos fichiers ne sont pas verrouillés.</translation>
    </message>
</context>
<context>
    <name>PicturePage</name>
    <message>
        <source>Can’t show this photo</source>
        <translation>Impossible d’afficher cette photo</translation>
    </message>
    <message>
        <source>It is damaged, too large, or in a format that Velmo doesn’t know.</source>
        <translation>Le fichier est endommagé ou trop grand, ou Velmo ne connaît pas son format.</translation>
    </message>
    <message>
        <source>%1 of %2</source>
        <translation>%1 sur %2</translation>
    </message>
    <message>
        <source>Slide show</source>
        <translation>Diaporama</translation>
    </message>
    <message>
        <source>It didn’t arrive over the network, is too large, or is in a format that Velmo doesn’t know.</source>
        <translation>Elle n’est pas arrivée par le réseau, est trop grande, ou son format est inconnu de Velmo.</translation>
    </message>
    <message>
        <source>Sent from your home network</source>
        <translation>Envoyée depuis votre réseau domestique</translation>
    </message>
</context>
<context>
    <name>Pin</name>
    <message>
        <source>Enter your PIN</source>
        <translation>Entrez votre NIP</translation>
    </message>
    <message>
        <source>Wrong PIN. Try again.</source>
        <translation>NIP incorrect. Réessayez.</translation>
    </message>
    <message>
        <source>Too many wrong PINs. Try again in %1 min.</source>
        <translation>Trop d’erreurs. Réessayez dans %1 min.</translation>
    </message>
    <message>
        <source>Too many wrong PINs. Try again in %1 s.</source>
        <translation>Trop d’erreurs. Réessayez dans %1 s.</translation>
    </message>
</context>
<context>
    <name>Playback</name>
    <message>
        <source>It can’t be read. It may be damaged, or its drive was unplugged.</source>
        <translation>Le fichier est illisible. Il est peut-être endommagé, ou sa clé USB a été débranchée.</translation>
    </message>
    <message>
        <source>The connection failed. Check your network and try again.</source>
        <translation>La connexion a échoué. Vérifiez votre réseau et réessayez.</translation>
    </message>
    <message>
        <source>Its source doesn’t allow it to be played here.</source>
        <translation>Sa source n’en permet pas la lecture ici.</translation>
    </message>
    <message>
        <source>Its source isn’t available right now.</source>
        <translation>Sa source n’est pas disponible pour le moment.</translation>
    </message>
    <message>
        <source>Velmo can’t show this picture format</source>
        <translation>Velmo ne peut pas afficher ce format d’image</translation>
    </message>
    <message>
        <source>Velmo can’t play this sound format</source>
        <translation>Velmo ne peut pas lire ce format audio</translation>
    </message>
    <message>
        <source>Something went wrong. Try again, and restart Velmo if that doesn’t help.</source>
        <translation>Un problème est survenu. Réessayez, puis redémarrez Velmo au besoin.</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Play next</source>
        <translation>Lire le suivant</translation>
    </message>
    <message>
        <source>Can’t play “%1”</source>
        <translation>Impossible de lire «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>Can’t play this</source>
        <translation>Lecture impossible</translation>
    </message>
    <message>
        <source>It is missing or damaged.</source>
        <translation>Le fichier est introuvable ou endommagé.</translation>
    </message>
    <message>
        <source>Velmo can’t play this format.</source>
        <translation>Velmo ne peut pas lire ce format.</translation>
    </message>
    <message>
        <source>The server doesn’t answer. Check your network and try again.</source>
        <translation>Le serveur ne répond pas. Vérifiez votre réseau et réessayez.</translation>
    </message>
    <message>
        <source>The server doesn’t have it, or no longer.</source>
        <translation>Le serveur ne l’a pas, ou ne l’a plus.</translation>
    </message>
    <message>
        <source>The server has a problem. Try again later.</source>
        <translation>Le serveur a un problème. Réessayez plus tard.</translation>
    </message>
    <message>
        <source>The server’s certificate isn’t valid, so the connection wouldn’t be safe.</source>
        <translation>Le certificat du serveur n’est pas valide; la connexion ne serait pas sûre.</translation>
    </message>
    <message>
        <source>The connection to the server was lost. Check your network and try again.</source>
        <translation>La connexion au serveur a été perdue. Vérifiez votre réseau et réessayez.</translation>
    </message>
    <message>
        <source>The network is down. Check the cable or the Wi-Fi.</source>
        <translation>Le réseau est coupé. Vérifiez le câble ou le Wi-Fi.</translation>
    </message>
</context>
<context>
    <name>PlayerButtons</name>
    <message>
        <source>Audio track</source>
        <translation>Piste audio</translation>
    </message>
    <message>
        <source>Track %1</source>
        <translation>Piste %1</translation>
    </message>
    <message>
        <source>Shuffle is on</source>
        <translation>Lecture aléatoire activée</translation>
    </message>
    <message>
        <source>Shuffle is off</source>
        <translation>Lecture aléatoire désactivée</translation>
    </message>
    <message>
        <source>Previous</source>
        <translation>Précédent</translation>
    </message>
    <message>
        <source>Play</source>
        <translation>Lecture</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pause</translation>
    </message>
    <message>
        <source>Next</source>
        <translation>Suivant</translation>
    </message>
    <message>
        <source>Repeat is off</source>
        <translation>Répétition désactivée</translation>
    </message>
    <message>
        <source>Repeat this title</source>
        <translation>Répéter ce titre</translation>
    </message>
    <message>
        <source>Repeat all</source>
        <translation>Tout répéter</translation>
    </message>
    <message>
        <source>Stop</source>
        <translation>Arrêter</translation>
    </message>
</context>
<context>
    <name>PlayerPage</name>
    <message>
        <source>Loading…</source>
        <translation>Chargement…</translation>
    </message>
    <message>
        <source>Paused</source>
        <translation>En pause</translation>
    </message>
    <message>
        <source>Ends at %1</source>
        <translation>Fin à %1</translation>
    </message>
    <message>
        <source>Next: %1</source>
        <translation>À suivre&#xa0;: %1</translation>
    </message>
</context>
<context>
    <name>Prefs</name>
    <message>
        <source>The setting couldn’t be saved</source>
        <translation>Impossible d’enregistrer le réglage</translation>
    </message>
</context>
<context>
    <name>RebootDialog</name>
    <message>
        <source>Restarting…</source>
        <translation>Redémarrage…</translation>
    </message>
    <message>
        <source>Restart Velmo?</source>
        <translation>Redémarrer Velmo?</translation>
    </message>
    <message>
        <source>Whatever is playing will stop.</source>
        <translation>Toute lecture en cours s’arrêtera.</translation>
    </message>
    <message>
        <source>Not now</source>
        <translation>Pas maintenant</translation>
    </message>
    <message>
        <source>Restart</source>
        <translation>Redémarrer</translation>
    </message>
</context>
<context>
    <name>Recordings</name>
    <message>
        <source>Recorded</source>
        <translation>Enregistrés</translation>
    </message>
    <message>
        <source>Planned</source>
        <translation>Prévus</translation>
    </message>
</context>
<context>
    <name>RecordingsPage</name>
    <message>
        <source>Clashes with another</source>
        <translation>En conflit avec un autre</translation>
    </message>
    <message>
        <source>Channel missing</source>
        <translation>Chaîne introuvable</translation>
    </message>
    <message>
        <source>Recording now</source>
        <translation>Enregistrement en cours</translation>
    </message>
    <message>
        <source>Recordings</source>
        <translation>Enregistrements</translation>
    </message>
    <message>
        <source>No program information</source>
        <translation>Aucune information sur l’émission</translation>
    </message>
</context>
<context>
    <name>RegionMenu</name>
    <message>
        <source>Language</source>
        <translation>Langue</translation>
    </message>
    <message>
        <source>The language of menus and messages.</source>
        <translation>La langue des menus et des messages.</translation>
    </message>
    <message>
        <source>Newfoundland</source>
        <translation>Terre-Neuve</translation>
    </message>
    <message>
        <source>Atlantic</source>
        <translation>Atlantique</translation>
    </message>
    <message>
        <source>Puerto Rico</source>
        <translation>Porto Rico</translation>
    </message>
    <message>
        <source>Eastern</source>
        <translation>Est</translation>
    </message>
    <message>
        <source>Central</source>
        <translation>Centre</translation>
    </message>
    <message>
        <source>Saskatchewan</source>
        <translation>Saskatchewan</translation>
    </message>
    <message>
        <source>Mountain</source>
        <translation>Rocheuses</translation>
    </message>
    <message>
        <source>Arizona</source>
        <translation>Arizona</translation>
    </message>
    <message>
        <source>Pacific</source>
        <translation>Pacifique</translation>
    </message>
    <message>
        <source>Alaska</source>
        <translation>Alaska</translation>
    </message>
    <message>
        <source>Hawaii</source>
        <translation>Hawaï</translation>
    </message>
    <message>
        <source>Time zone</source>
        <translation>Fuseau horaire</translation>
    </message>
    <message>
        <source>The clock sets itself from the internet.</source>
        <translation>L’horloge se règle d’elle-même par Internet.</translation>
    </message>
    <message>
        <source>Find automatically</source>
        <translation>Détecter automatiquement</translation>
    </message>
    <message>
        <source>That needs an internet connection</source>
        <translation>Une connexion Internet est nécessaire</translation>
    </message>
    <message>
        <source>24-hour clock</source>
        <translation>Format 24 heures</translation>
    </message>
    <message>
        <source>Eight in the evening is shown as %1.</source>
        <translation>Huit heures du soir s’affiche ainsi&#xa0;: %1</translation>
    </message>
</context>
<context>
    <name>ScanPage</name>
    <message>
        <source>Scan for channels</source>
        <translation>Vos chaînes</translation>
    </message>
    <message>
        <source>How does TV reach you? The channels found will replace your present ones.</source>
        <translation>Comment recevez-vous la télé? Les chaînes trouvées remplaceront les chaînes actuelles.</translation>
    </message>
    <message>
        <source>How does TV reach you? Velmo looks for all the channels that it can receive.</source>
        <translation>Comment recevez-vous la télé? Velmo cherche toutes les chaînes qu’il peut capter.</translation>
    </message>
    <message>
        <source>Scanning…</source>
        <translation>Recherche…</translation>
    </message>
    <message>
        <source>Channels appear as they are found. This won’t take long.</source>
        <translation>Les chaînes s’affichent au fur et à mesure. Ce ne sera pas long.</translation>
    </message>
    <message>
        <source>Paused</source>
        <translation>En pause</translation>
    </message>
    <message>
        <source>The scan goes on from here when you resume it.</source>
        <translation>La recherche reprendra là où elle s’est arrêtée.</translation>
    </message>
    <message>
        <source>One channel</source>
        <translation>Une chaîne</translation>
    </message>
    <message>
        <source>%1 channels</source>
        <translation>%1 chaînes</translation>
    </message>
    <message>
        <source>All set. Start watching, or pick a channel from the list.</source>
        <translation>Tout est prêt. Regardez la télé ou choisissez une chaîne dans la liste.</translation>
    </message>
    <message>
        <source>No channels</source>
        <translation>Aucune chaîne</translation>
    </message>
    <message>
        <source>Check that the antenna or cable is plugged in. An antenna does best high up and near a window.</source>
        <translation>Vérifiez que l’antenne ou le câble est branché. Une antenne capte mieux en hauteur, près d’une fenêtre.</translation>
    </message>
    <message>
        <source>Stop the scan?</source>
        <translation>Arrêter la recherche?</translation>
    </message>
    <message>
        <source>What it has found so far won’t be kept.</source>
        <translation>Ce qui a déjà été trouvé ne sera pas conservé.</translation>
    </message>
    <message>
        <source>Keep scanning</source>
        <translation>Continuer</translation>
    </message>
    <message>
        <source>Stop</source>
        <translation>Arrêter</translation>
    </message>
    <message>
        <source>The channels couldn’t be saved</source>
        <translation>Impossible d’enregistrer les chaînes</translation>
    </message>
    <message>
        <source>Channel scan</source>
        <translation>Recherche de chaînes</translation>
    </message>
    <message>
        <source>Nothing found yet</source>
        <translation>Rien pour l’instant</translation>
    </message>
    <message>
        <source>One channel found</source>
        <translation>Une chaîne trouvée</translation>
    </message>
    <message>
        <source>%1 channels found</source>
        <translation>%1 chaînes trouvées</translation>
    </message>
    <message>
        <source>%1%</source>
        <translation>%1&#xa0;%</translation>
    </message>
    <message>
        <source>Resume</source>
        <translation>Reprendre</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pause</translation>
    </message>
    <message>
        <source>Watch TV</source>
        <translation>Regarder la télé</translation>
    </message>
    <message>
        <source>The tuning adapter offers none. Your cable operator can tell you why.</source>
        <translation>L’adaptateur n’en offre aucune. Votre câblodistributeur peut vous dire pourquoi.</translation>
    </message>
    <message>
        <source>Tuning adapter</source>
        <translation>Adaptateur télé</translation>
    </message>
    <message>
        <source>Choose your cable operator’s adapter. It appears here when it is switched on and on the same network as Velmo.</source>
        <translation>Choisissez l’adaptateur de votre fournisseur. Il apparaît ici s’il est allumé et sur le même réseau que Velmo.</translation>
    </message>
    <message>
        <source>You have hidden all that was found. “Watch TV” lets you show it again.</source>
        <translation>Vous avez tout masqué. «&#xa0;Regarder la télé&#xa0;» permet de l’afficher de nouveau.</translation>
    </message>
    <message>
        <source>One of them is hidden.</source>
        <translation>L’une d’elles est masquée.</translation>
    </message>
    <message>
        <source>%1 of them are hidden.</source>
        <translation>%1 d’entre elles sont masquées.</translation>
    </message>
    <message>
        <source>Set up later</source>
        <translation>Configurer plus tard</translation>
    </message>
</context>
<context>
    <name>ServicePage</name>
    <message>
        <source>Service</source>
        <translation>Service technique</translation>
    </message>
    <message>
        <source>Change these settings only when support asks you to.</source>
        <translation>Ne modifiez ces réglages qu’à la demande du soutien technique.</translation>
    </message>
    <message>
        <source>Log</source>
        <translation>Journal</translation>
    </message>
    <message>
        <source>Problems only</source>
        <translation>Problèmes seulement</translation>
    </message>
    <message>
        <source>Normal</source>
        <translation>Normal</translation>
    </message>
    <message>
        <source>Detailed</source>
        <translation>Détaillé</translation>
    </message>
    <message>
        <source>Playback details over video</source>
        <translation>Données techniques sur la vidéo</translation>
    </message>
    <message>
        <source>Watchdog (from the next start)</source>
        <translation>Chien de garde (au prochain démarrage)</translation>
    </message>
    <message>
        <source>Restart into recovery</source>
        <translation>Redémarrer en mode de récupération</translation>
    </message>
    <message>
        <source>Running for</source>
        <translation>En marche depuis</translation>
    </message>
</context>
<context>
    <name>SettingsPage</name>
    <message>
        <source>Settings</source>
        <translation>Réglages</translation>
    </message>
    <message>
        <source>Display and 3D</source>
        <translation>Affichage et 3D</translation>
    </message>
    <message>
        <source>Sound</source>
        <translation>Son</translation>
    </message>
    <message>
        <source>Time and language</source>
        <translation>Heure et langue</translation>
    </message>
    <message>
        <source>Parental control</source>
        <translation>Contrôle parental</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Réseau</translation>
    </message>
    <message>
        <source>Devices</source>
        <translation>Appareils</translation>
    </message>
    <message>
        <source>About</source>
        <translation>À propos</translation>
    </message>
    <message>
        <source>Channels</source>
        <translation>Chaînes</translation>
    </message>
    <message>
        <source>“%1” is as good as new</source>
        <translation>«&#xa0;%1&#xa0;» est comme neuve</translation>
    </message>
    <message>
        <source>Reset “%1”?</source>
        <translation>Réinitialiser «&#xa0;%1&#xa0;»?</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>Reset</source>
        <translation>Réinitialiser</translation>
    </message>
    <message>
        <source>Reset this app</source>
        <translation>Réinitialiser cette appli</translation>
    </message>
    <message>
        <source>Its settings and all it has saved will be erased.</source>
        <translation>Ses réglages et ses sauvegardes seront effacés.</translation>
    </message>
</context>
<context>
    <name>SetupPage</name>
    <message>
        <source>Welcome</source>
        <translation>Bienvenue</translation>
    </message>
    <message>
        <source>Choose your language. Setting up takes about a minute.</source>
        <translation>Choisissez votre langue. La configuration prend environ une minute.</translation>
    </message>
    <message>
        <source>Picture</source>
        <translation>Image</translation>
    </message>
    <message>
        <source>Choose a resolution. The highest gives the sharpest picture.</source>
        <translation>Choisissez une résolution. La plus élevée donne l’image la plus nette.</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Réseau</translation>
    </message>
    <message>
        <source>A network brings you updates, the right time, and your phone as a remote.</source>
        <translation>Un réseau vous donne les mises à jour, l’heure juste et une télécommande sur votre téléphone.</translation>
    </message>
    <message>
        <source>Channels</source>
        <translation>Chaînes</translation>
    </message>
    <message>
        <source>Step %1 of %2</source>
        <translation>Étape %1 sur %2</translation>
    </message>
    <message>
        <source>Continue</source>
        <translation>Continuer</translation>
    </message>
    <message>
        <source>Wi-Fi</source>
        <translation>Wi-Fi</translation>
    </message>
    <message>
        <source>Network cable</source>
        <translation>Câble réseau</translation>
    </message>
    <message>
        <source>Keep the current connection</source>
        <translation>Garder la connexion actuelle</translation>
    </message>
    <message>
        <source>Set up later</source>
        <translation>Configurer plus tard</translation>
    </message>
    <message>
        <source>How does TV reach you? Velmo looks for all the channels that it can receive.</source>
        <translation>Comment recevez-vous la télé? Velmo cherche toutes les chaînes qu’il peut capter.</translation>
    </message>
</context>
<context>
    <name>SoundMenu</name>
    <message>
        <source>Button sounds</source>
        <translation>Son des touches</translation>
    </message>
    <message>
        <source>The tap you hear when you press a button. It is silent while something plays.</source>
        <translation>Le petit son qui accompagne chaque touche. Il se tait pendant la lecture.</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Désactivé</translation>
    </message>
    <message>
        <source>Quiet</source>
        <translation>Faible</translation>
    </message>
    <message>
        <source>Medium</source>
        <translation>Moyen</translation>
    </message>
    <message>
        <source>Loud</source>
        <translation>Fort</translation>
    </message>
    <message>
        <source>Live TV audio</source>
        <translation>Audio de la télé en direct</translation>
    </message>
    <message>
        <source>Chosen first when a program has several audio tracks.</source>
        <translation>Langue choisie en premier quand une émission a plusieurs pistes audio.</translation>
    </message>
</context>
<context>
    <name>SourceMenu</name>
    <message>
        <source>Antenna</source>
        <translation>Antenne</translation>
    </message>
    <message>
        <source>Cable</source>
        <translation>Câble</translation>
    </message>
    <message>
        <source>Tuning adapter</source>
        <translation>Adaptateur télé</translation>
    </message>
</context>
<context>
    <name>StoragePage</name>
    <message>
        <source>Storage</source>
        <translation>Stockage</translation>
    </message>
    <message>
        <source>%1 free</source>
        <translation>%1 libres</translation>
    </message>
    <message>
        <source>Apps take up %1 of %2.</source>
        <translation>Les applis occupent %1 sur %2.</translation>
    </message>
    <message>
        <source>When space runs out, Velmo removes the apps that you haven’t opened for the longest time. Their settings stay.</source>
        <translation>Quand l’espace manque, les applis inutilisées depuis le plus longtemps sont supprimées. Leurs réglages restent.</translation>
    </message>
    <message>
        <source>No apps installed</source>
        <translation>Aucune appli installée</translation>
    </message>
    <message>
        <source>Back</source>
        <translation>Retour</translation>
    </message>
    <message>
        <source>Web data</source>
        <translation>Données Web</translation>
    </message>
    <message>
        <source>Clear web data?</source>
        <translation>Effacer les données Web?</translation>
    </message>
    <message>
        <source>The websites that you have opened forget you, so you have to log in again. Installed apps keep their data.</source>
        <translation>Les sites Web que vous avez ouverts vous oublient&#xa0;: il faudra vous y connecter de nouveau. Les applis installées gardent leurs données.</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>Clear</source>
        <translation>Effacer</translation>
    </message>
</context>
<context>
    <name>SwitchRow</name>
    <message>
        <source>On</source>
        <translation>Activé</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Désactivé</translation>
    </message>
</context>
<context>
    <name>UpdatePage</name>
    <message>
        <source>Downloading the update…</source>
        <translation>Téléchargement de la mise à jour…</translation>
    </message>
    <message>
        <source>You can keep watching in the meantime.</source>
        <translation>Vous pouvez continuer à regarder entre-temps.</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annuler</translation>
    </message>
    <message>
        <source>The update is ready</source>
        <translation>La mise à jour est prête</translation>
    </message>
    <message>
        <source>Velmo restarts to install it.</source>
        <translation>Velmo redémarrera pour l’installer.</translation>
    </message>
    <message>
        <source>Install now</source>
        <translation>Installer maintenant</translation>
    </message>
    <message>
        <source>An update is available</source>
        <translation>Une mise à jour est disponible</translation>
    </message>
    <message>
        <source>Download</source>
        <translation>Télécharger</translation>
    </message>
    <message>
        <source>Velmo is up to date</source>
        <translation>Velmo est à jour</translation>
    </message>
    <message>
        <source>Check again</source>
        <translation>Vérifier de nouveau</translation>
    </message>
    <message>
        <source>Couldn’t check for updates</source>
        <translation>Impossible de vérifier les mises à jour</translation>
    </message>
    <message>
        <source>Check your network and try again.</source>
        <translation>Vérifiez votre réseau et réessayez.</translation>
    </message>
    <message>
        <source>Try again</source>
        <translation>Réessayer</translation>
    </message>
    <message>
        <source>The download failed</source>
        <translation>Le téléchargement a échoué</translation>
    </message>
    <message>
        <source>The connection broke, the file was damaged, or there is too little room.</source>
        <translation>La connexion a été coupée, le fichier était endommagé ou l’espace manque.</translation>
    </message>
    <message>
        <source>Checking for updates…</source>
        <translation>Recherche de mises à jour…</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Fermer</translation>
    </message>
    <message>
        <source>You have version %1.</source>
        <translation>Vous avez la version %1.</translation>
    </message>
    <message>
        <source>Installing the update…</source>
        <translation>Installation de la mise à jour…</translation>
    </message>
    <message>
        <source>Don’t unplug Velmo.</source>
        <translation>Ne débranchez pas Velmo.</translation>
    </message>
    <message>
        <source>Software update</source>
        <translation>Mise à jour du logiciel</translation>
    </message>
    <message>
        <source>Version %1 is ready to download.</source>
        <translation>La version %1 est prête à télécharger.</translation>
    </message>
</context>
<context>
    <name>Updates</name>
    <message>
        <source>An update is ready to install in Settings</source>
        <translation>Une mise à jour est prête dans Réglages</translation>
    </message>
    <message>
        <source>The update couldn’t be downloaded</source>
        <translation>La mise à jour n’a pas pu être téléchargée</translation>
    </message>
</context>
<context>
    <name>WifiPage</name>
    <message>
        <source>Password for “%1”</source>
        <translation>Mot de passe de «&#xa0;%1&#xa0;»</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Aucune</translation>
    </message>
    <message>
        <source>Name of the network</source>
        <translation>Nom du réseau</translation>
    </message>
    <message>
        <source>Enter a name.</source>
        <translation>Entrez un nom.</translation>
    </message>
    <message>
        <source>Security</source>
        <translation>Sécurité</translation>
    </message>
    <message>
        <source>Wi-Fi</source>
        <translation>Wi-Fi</translation>
    </message>
    <message>
        <source>Looking for networks…</source>
        <translation>Recherche de réseaux…</translation>
    </message>
    <message>
        <source>Choose your network. Its name and password are often printed on the router.</source>
        <translation>Choisissez votre réseau. Son nom et son mot de passe sont souvent inscrits sur le routeur.</translation>
    </message>
    <message>
        <source>No network is in range. Move Velmo closer to the router, or use a cable.</source>
        <translation>Aucun réseau à portée. Rapprochez Velmo du routeur ou utilisez un câble.</translation>
    </message>
    <message>
        <source>Hidden network</source>
        <translation>Réseau masqué</translation>
    </message>
    <message>
        <source>Connected</source>
        <translation>Connecté</translation>
    </message>
</context>
<context>
    <name>velmo::AppManager</name>
    <message>
        <source>File Browser</source>
        <translation>Fichiers</translation>
    </message>
    <message>
        <source>Connect to your media via USB or network storage drive</source>
        <translation>Accédez à vos médias sur un disque USB ou réseau</translation>
    </message>
</context>
<context>
    <name>velmo::Edta</name>
    <message>
        <source>EDTA device not registered</source>
        <translation>L’adaptateur télé n’est pas enregistré</translation>
    </message>
    <message>
        <source>Tune Error</source>
        <translation>Erreur de syntonisation</translation>
    </message>
    <message>
        <source>Failed to tune to requested channel</source>
        <translation>Impossible de syntoniser la chaîne demandée</translation>
    </message>
    <message>
        <source>Requested channel missing, tuned to next available channel</source>
        <translation>Chaîne introuvable; la suivante a été syntonisée</translation>
    </message>
</context>
<context>
    <name>velmo::LiveTvDatabase</name>
    <message>
        <source>No Title</source>
        <translation>Sans titre</translation>
    </message>
    <message>
        <source>No Detailed Information</source>
        <translation>Aucune information détaillée</translation>
    </message>
</context>
</TS>
