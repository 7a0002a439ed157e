namespace Client;

/// <summary>The result of a match-three game, as the losing team sees it.</summary>
public sealed class UISubGameEliminateLose : UISubGameEliminateSettle;
