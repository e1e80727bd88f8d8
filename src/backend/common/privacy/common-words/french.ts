/** The commonest words of French, the commonest first: from wordfreq by Robyn Speer, CC BY-SA 4.0. */
export const FRENCH = `
de la le et l à les est en des d un que a pas une du il pour dans je qui c au ce sur qu par on ne plus avec
j n mais se vous s ça tu elle son y ai ou si sont tout fait nous comme être bien ils cette faire sa aux même
me ont t m était été mon ses lui aussi peut deux leur moi ces quand après suis très tous sans avoir non où
va encore alors avait entre temps ans autres dit ma là peu autre france rien dire monde te fois faut
toujours voir bon contre votre avant depuis donc notre sous jamais vie moins dont toi déjà quoi soit trop
leurs ton toute chez gens juste oui vraiment ainsi as grand pays français mes beaucoup jour quelques comment
es premier sera nos parce personne cela trois homme ici paris toutes vu cas chose doit partie car eu mal
première bonne fin mieux pendant petit puis année cet ceux elles moment place plusieurs pourquoi ta ville
jours mois vers histoire mort sais années fais nouveau nouvelle part travail compte merci prendre veut état
aller cours peux politique reste veux vos ca celui chaque grande personnes femme nom prix également point
seul vais eux lieu lors vrai droit selon coup mettre serait pense quelque tant avais groupe maintenant
maison saint tête étaient aime aurait avons enfants famille parler suite assez besoin demande genre savoir
société trouve celle côté passe pouvoir question raison sens ailleurs avez certains ci devant dis jeu soir
souvent effet général jean ni partir surtout équipe choses dernier enfin font nombre parle porte seulement
site eau ensemble hommes petite femmes mère passer près quel tes vois aucun loi parti pris père rapport dès
peuvent pu trouver autant face fille fut gouvernement gros guerre niveau passé pourrait quatre semaine
service seule accord article donne donner ligne problème président vient cause crois dieu début exemple fils
jeune mis système air aucune bas centre façon heure heures loin possible projet conseil dernière idée
notamment nuit vont étais argent tour vue êtes an aura dessus film meilleur p corps ensuite forme haut or
plutôt the arrive avaient chef europe fort i public tard ayant main terre titre matin mise plan saison sait
type afin ah aide belle choix française long minutes retour situation sommes vite yeux amour base h journée
nord devrait donné e etc grâce moyen ordre prend école étant but cinq manière mars pierre québec semble
sujet truc agit enfant ministre nouvelles parfois quelle rue sud super sûr unis vidéo amis art beau compris
gauche livre musique région entreprise jeunes longtemps match permet simple voilà voit chambre deuxième
importe in juin lorsque mai peur plein police septembre sécurité série ancien anglais certaines grands
important jouer membres merde parmi peine presque services tellement époque allez doute force lire marché
mot points recherche santé seront train voix écrit affaires autour avis cependant développement faites hier
juillet millions nationale nombreux parents propre rendre vivre droite environ fond mec mesure ouais
pourtant trouvé abord affaire envie gars laquelle nouveaux octobre pouvez siècle sortir terme viens voiture
ait avril droits françois frère janvier jeux population questions roi venir action club culture cœur
difficile existe laisse malgré milieu of produit programme propos route états derrière direction doivent
emploi feu marche mots mêmes période tel âge armée bois chance confiance croire date dix décembre laisser
manque mode novembre petits plaisir produits rencontre résultats six vas août aurais blanc canada classe
commence comprendre demain demander formation liste photo rôle x attention bout conditions esprit espère
garde internet intérieur intérêt mouvement noir origine présente regarde rouge sortie auteur bonjour février
ii justice langue meilleure met occasion offre perdu politiques qualité r risque scène sinon travaux voici
appelle cadre changer entreprises grandes libre premiers production semaines vieux connais facile image lien
mer photos pire rester sauf source troisième aider ami b campagne coupe cour durant faisait objet oh partout
plupart problèmes seconde valeur étude études chacun cher devient données dû etat hein hors joue lequel
montre national particulier penser poste présent publique réponse réseau salle texte veulent appel celles
certain contrôle dois message position république succès économique activité américain association carte
chercher connu création devenir euros expérience filles fonction impression louis nature putain simplement
travers allemagne annonce arrêter bientôt chemin demi différents directeur espace liberté mariage new
organisation passage présence sein sort zone économie bureau compagnie entrée mains moyenne ok pied presse
prise réalité social sorte université utiliser œuvre accès commission différentes dimanche départ générale
lit marie mauvais numéro puisque regarder soient soleil taux travailler voie acheter afrique attendre bras
charge ex finalement fini haute manger marque moyens perdre pièces pratique sociale victoire vérité ben
cherche communauté domaine idées monsieur nombreuses o payer peuple proche publié quant reçu répondre suivre
administration auprès code demandé entendu faisant gagner honneur journal matière ouest permis rapidement
retrouver résultat sept soirée sol sport téléphone version and armes arriver arrivée coeur construction
devoir double information midi mission moitié page particulièrement pièce pourra prochaine prêt rend
technique union v voyage énergie éviter arrête articles bord combien continue contraire courant derniers
devait entendre faits faute fera finale heureux impossible joueur longue nécessaire paul porter pouvait
samedi sang second style sérieux terrain villes église comprends créer décision défense désormais frais g
hôtel instant livres majorité modèle obtenir outre paix puisse rappelle solution tandis actuellement
assemblée bande commencé commune comprend contrat faux forces groupes international morts note suffit total
tôt vol voulu éléments avenir bons critique dehors dernières devenu directement discours dur explique forte
fête informations joueurs maître personnel petites premières preuve prison propose vendredi éducation
adresse apprendre attaque avance ceci court dos endroit essayer exactement grave huit lumière meilleurs
médias retrouve régime toutefois activités arrière bonnes commencer commerce complètement faite films grosse
habitants michel montrer physique quartier rendez telle territoire unique vente via vis appelé arrivé
changement concernant connaître cul européenne f lettre lieux lyon parole pieds principe prochain projets
radio relations règles table vaut édition élections analyse arrêté assurer carrière chine commun couleur
disent durée erreur espèce faible importante km large lundi mauvaise membre ministère montréal neuf objectif
pro probablement relation rendu respect responsable secteur soutien to tomber utilisé vacances actions al
allait américaine change con concours couple course différence décidé fonds fou gestion juge mesures mme
mètres normal ouverture poids réussi sert sociaux suivant suivi taille viennent village visite voulait
voulez absolument bref ciel clair combat comité continuer dirait fallait mm mémoire ouvert protection
revenir signe suisse tenir tient trucs york album ancienne anti attend bah cinéma crise david espagne
expliquer garder généralement historique industrie maladie militaire mondiale médecin permettre philippe
prends russie soi tiens valeurs vote vouloir écoute île animaux application banque chanson département
environnement ferme final internationale macron maire opération parc parties pleine pose raisons seigneur
sorti traitement visage véritable écrire anciens avion calme chien cool eh enquête envoyer facebook images
italie ligue limite parfait port professeur seuls transport vitesse étranger américains charles cheveux
dollars dossier hiver hôpital importance joué lutte marine ouvrir pression puissance religion st stade
théâtre volonté vraie élèves évolution adore belgique camp drôle débat etats john oublier pauvre propres
regard représente revient rêve science souhaite touche travaille utilisation voulais étudiants absence
amérique angleterre blanche capable changé cité clients connaissance coups delà end habitude jacques poser
principal publics royaume russe référence sciences secret tombe top totalement usage week émission auraient
beaux chaîne chinois classique comptes concerne contact créé dame direct divers effets envers expression
facilement fer fil froid frères futur gaz lignes malade nouvel pareil parlé privé procès rapide réseaux
réunion révolution tableau tendance vingt vit atteint boulot bébé choisi communication côte familles fasse
finir gagné goût humain lettres lois londres madame oublié parlement peau surface tels uniquement vendre
venu victime écoles élection épisode équipes évidemment aimerais allemand appris arrêt avocat bonheur budget
caractère certaine choisir compter connaît consommation cru dedans découvrir enseignement hollande laissé
lendemain lu magnifique mari musée populaire prince province ps rentrer ressources retraite revenu sac
secrétaire siège sources supérieur surprise u vent acte bouche capacité centrale chaud contexte dessous
disait extérieur faudra gueule hauteur naissance nicolas né opposition ouvre pages processus recevoir
recherches rencontrer rire réalisé salut secondes servir sœur utilise victimes vin actuel approche candidat
capitaine capitale croit désolé européen faveur front marseille mérite noms noël papier portes présenter
prévu regardez sites sociétés tribunal télé accident courage dites entrer envoyé etre festival jeudi
journaliste meme nul perte possibilité riche régions sainte seraient serais termes tuer unité établissement
anniversaire belles bruxelles café chat chiffres coin couleurs el faudrait identité intéressant lance
largement martin mets mi moindre no parcours parfaitement partage partis pont protéger préfère remettre
responsabilité scientifique somme sujets tirer titres vidéos violence voire élevé aimé appeler attends
beauté bleu buts champ conférence cuisine côtés danger député foi football google intérêts lycée maisons
mercredi milliards mourir objets opinion participer personnage places planète québécois retard savent sexe
situé tenu théorie verre actuelle agence artiste artistes assurance autorité avions bus certainement
citoyens clairement collection conscience content croissance célèbre davantage distance détails entier
exposition extrême figure imagine influence lecture maman masse matchs moderne mur noire néanmoins pensée
privée propriétaire propriété quitter quotidien risques soldats triste tué twitter vert vide âme échange élu
énorme événements actes atteindre bizarre catégorie communes conseils contenu dommage découverte empire
entièrement espoir existence exploitation fonctions malheureusement mardi offrir prennent religieux rome
réserve section sent signifie sociales spectacle techniques algérie allons appareil auront britannique
chargé château crédit disant don découvert empêcher entretien furent gagne immédiatement incroyable jeunesse
liens machine militaires méthode naturel opérations revue rose règle salon silence su sympa traité univers
venez vice vision écran acteurs augmentation auteurs bretagne bruit classement conseiller docteur entend
formes franchement génération héros mecs personnages pourraient raconte rappeler reine rejoindre ressemble
roman régulièrement star structure textes tiers voitures économiques écouter étape ajouter avantage bataille
boîte capital certes cheval client conséquences dangereux danse documents défendre exercice françaises
institut intervention locaux logique milliers monter ouverte palais passant principalement proches reprendre
revoir robert réaliser récemment savez sentiment soin statistiques statut sélection sûrement tente types
vivant web zones étrangers arts baisse besoins candidats claude collège construire domicile efforts employés
examen humaine max moteur officiel ouvrage partager participation patron permettant possède pourrais
principaux préparer rentre revenus réduction réel réforme souvenir suit tenter test transports utile achat
bordeaux bâtiment cerveau civile commentaires concept disposition députés envoie fortement humains
indépendance japon justement lancer matériel montant nations nommé notes oublie paraît parles quatrième
quitte réaction réduire répond sentir sourire tourner van agir alcool amie arme autrement battre cartes coût
différent disponible fleurs iii indique intention jardin lac marc minute mondial obligé patrimoine pensez
phase publiques rare soins sois supérieure séance séries thomas tv urgence vécu you élève accepter agent
agriculture allé améliorer attendant auto cancer championnat chasse complet complexe concert constitution
déclaration développer essaie fn forcément gérer heureusement impact inscrit joie kilomètres laurent
lesquels local michael métier nez obtenu occupe pensé prises profiter présenté revanche sauver savais
scolaire spécial totale troupes trouvent télévision vieille événement accueil agents aimer aurai autorités
bernard biens bordel cadeau cent chefs co colère condition conduit diverses dormir dépend eaux espèces
excellent ferait foutre hasard http importants jaune jolie jésus longueur minimum moments morte musulmans
numérique nécessaires permettent phrase pointe porté principale professionnel proposition publication
secours sommet systèmes us électrique œil acheté acteur ajoute arabe assure augmenter bar blague champion
chute complète compétition crime croix description devraient difficultés dure dépenses efficace essayé
européens fiche garçon histoires interdit issue journalistes juifs mille pain paroles pensais perd plans
pouvons pratiques quelles quels repas résistance soutenir suivante terminé vêtements échelle aimes
appartient aéroport canal chier chiffre comte constitue contrairement défaut enfance estime gare glace
hommage humanité info intéresse logement maximum meilleures nice piste plage policiers post pouvoirs
procédure produire proximité précise prêts restent signé station stratégie telles terres tourne volume voyez
égalité élus boire chômage claire clé comportement congrès critiques demeure discussion distribution
division dr définition effort importantes langues mandat montagne médecine net noirs nourriture pape parlent
phénomène portant portée précédent prête refuse rencontres reprise représentant répondu
`;
