using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Core;

/// <summary>The board's controller.</summary>
public sealed partial class LevelManager : SingletonOnce<LevelManager>
{
    [NotASetting]
    public LevelData? levelData;

    [NotASetting]
    public int CombineId { get; set; } = 1;

    [NotASetting]
    public GameState gameStatus { get; set; }

    /// <summary>The board that is played on; none before a game begins.</summary>
    public FieldBoard? field => null;

    /// <summary>Shows how the game has ended.</summary>
    public void SetSettleState(bool isWin, bool hideAll) { }

    public void DestoryAllFieldBoards() { }
}
