namespace Server;

/// <summary>The players and residents who are on a scene's stage.</summary>
internal sealed class Performers : List<Player>;
