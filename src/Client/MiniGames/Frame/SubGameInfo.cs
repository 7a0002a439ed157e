/*
 * Finds the table row whose GameID equals _gameId at start and loads its icon; without an image or
 * a row, nothing changes.
 */
namespace Client;

/// <summary>The icon of a mini-game.</summary>
public sealed class SubGameInfo : Component
{
    public int _gameId;
    public Image? _gameIcon;

    public int GetGameType() => _gameId;

    protected override void OnStart()
    {
        _gameIcon ??= Get<Image>();
        if (_gameIcon is { } image && TableManager.Instance.GetSubGame(row => row.GameID == _gameId) is { } game)
            Util.LoadAndSetImageSprite(image, game.Icon);
    }
}
