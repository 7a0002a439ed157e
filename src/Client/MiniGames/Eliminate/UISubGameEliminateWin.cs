namespace Client;

/// <summary>The result of a match-three game, as the winning team sees it.</summary>
public sealed class UISubGameEliminateWin : UISubGameEliminateSettle;
