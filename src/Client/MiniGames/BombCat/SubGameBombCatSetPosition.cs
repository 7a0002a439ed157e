namespace Client;

/// <summary>The window in which a player of Bomb Cat chooses where to put their defused bomb back into the deck.</summary>
public sealed class SubGameBombCatSetPosition : UIPopWindow
{
    private const int Bottom = -1;
    private const int RandomPlace = -2;

    /// <summary>The buttons for the first four positions in the deck.</summary>
    public SceneObject[] _OrderCardObjArray = [];
    public SceneObject _BottomCardObj;
    public SceneObject _RandomCarObj;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var count = SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.BombCatInfoData?.DrawDeckCount ?? 0;
        for (var i = 0; i < _OrderCardObjArray.Length; i++) _OrderCardObjArray[i].IsActive = i == 0 || i < count;
        _BottomCardObj.IsActive = count > 0;
        _RandomCarObj.IsActive = count > 2;
    }

    public void OnClickPlace(int placeIndex) => GameService.Instance.CSBombCatAction(placeIndex);

    public void OnClickBottomBtn() => GameService.Instance.CSBombCatAction(Bottom);

    public void OnClickRandomBtn() => GameService.Instance.CSBombCatAction(RandomPlace);
}
