using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>A player's cat in Bomb Cat, which sits on a cushion at the table.</summary>
public sealed class SubGameBombCatModel : Component
{
    private const string Bomb = "Assets/Art_MiniGame/Content/BombCat/Effects/Bomb2.prefab";
    private const int RunTime = 1000;
    private const int ThrowTime = 600;
    internal const int EggDelay = 1000;

    /// <summary>Milliseconds between the explosion of a bomb gift and the end of the gift's animation.</summary>
    internal const int SootTime = 500;

    private static readonly Color SootColor = new(0.28f, 0.26f, 0.3f);
    private static readonly Color Ghost = new(0.62f, 0.64f, 0.7f);
    private static readonly Color ActiveSeatColor = new(1, 0.82f, 0.3f);

    public Animator _Anim;
    public Model fur;
    public Model seat;

    /// <summary>The cat's paw, which holds cards and bombs.</summary>
    public SceneObject HandTrans;

    /// <summary>The eggs on the cat's head. One appears each time another player throws an egg.</summary>
    public SceneObject[] eggs;
    public SceneObject face;
    public SceneObject scaredFace;

    private Color furColor;
    private Color seatColor;
    private SceneObject? _BombObj;

    [NotASetting]
    public long UId { get; private set; }

    private bool IsOut => RoundResult == Result.Rlose;

    private Result? RoundResult => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.GetPlayerInfo(UId)?.Result;

    public void SetData(long playerUid) => UId = playerUid;

    /// <summary>Plays the animation that fits the cat's state, such as fear while it holds a bomb.</summary>
    public void PlayIdelAnim() =>
        _Anim.Play(IsOut ? "Die" : RoundResult == Result.Rwin ? "Cheer" : _BombObj.IsAlive() ? "Fear" : "SittingIdle");

    public void PlayShakeAnim() => _Anim.Play("Shake");

    public void PlayThrowAnim() => _Anim.Play("Throw");

    /// <summary>Makes the cat run away for a moment.</summary>
    public void PlayRunAnim()
    {
        _Anim.Play("Run");
        this.RunAfter(RunTime, PlayIdelAnim);
    }

    public void SetDefaultMaterial() => fur.Color = IsOut ? Ghost : furColor;

    /// <summary>Blackens the cat's fur with the smoke of a bomb gift, and cleans it a moment later.</summary>
    public void BlackenFur(int giftDuration)
    {
        this.RunAfter(giftDuration - SootTime, () => fur.Color = SootColor);
        this.RunAfter(giftDuration + 1500, SetDefaultMaterial);
    }

    public void SetEggEffect(bool addsEgg)
    {
        if (addsEgg) this.RunAfter(EggDelay, () => eggs.FirstOrDefault(egg => !egg.IsActive)?.IsActive = true);
        else
            foreach (var egg in eggs) egg.IsActive = false;
    }

    public void SetSitMaterial(bool isDefaultColor) => seat.Color = isDefaultColor ? seatColor : ActiveSeatColor;

    /// <summary>Shows that the cat's player is out of the round.</summary>
    public void SetDieSitMaterial()
    {
        seat.Color = fur.Color = Ghost;
        if (_Anim.GetStateName() != "Die") _Anim.Play("Die");
    }

    /// <summary>Shows whether the cat is holding a bomb.</summary>
    /// <param name="isDie">Whether the bomb explodes if the cat no longer holds it.</param>
    public void SetBombAnimation(bool isBomb, bool isDie)
    {
        SetGetBombCatFaceMaterial(isBomb);
        if (isBomb == _BombObj.IsAlive()) return;
        if (isBomb)
        {
            _BombObj = ResourceManager.Instance.LoadSceneObject(Bomb);
            _BombObj?.SetParent(HandTrans);
            _Anim.Play("Fear");
            return;
        }
        if (isDie) _BombObj!.Get<SubGameBombCatBombEffect>()?.PlayBombEffect();
        else Util.DestroySceneObject(_BombObj);
        _BombObj = null;
        if (!isDie) PlayIdelAnim();
    }

    /// <summary>Makes the cat throw its defused bomb back onto the deck.</summary>
    public void DefuseBombAnimation(Vector3 deckPosition)
    {
        if (!_BombObj.IsAlive()) return;
        _BombObj.Get<SubGameBombCatBombEffect>()?.SetMiddleTrans(deckPosition);
        _BombObj = null;
        PlayThrowAnim();
        this.RunAfter(ThrowTime, PlayIdelAnim);
    }

    private void SetGetBombCatFaceMaterial(bool holdsBomb) => (face.IsActive, scaredFace.IsActive) = (!holdsBomb, holdsBomb);

    protected override void OnCreate() => (furColor, seatColor) = (fur.Color, seat.Color);
}
