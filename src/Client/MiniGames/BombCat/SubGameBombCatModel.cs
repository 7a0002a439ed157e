using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>A player's cat on its cushion.</summary>
public sealed class SubGameBombCatModel : Component
{
    private const string Bomb = "Assets/Art_MiniGame/Content/BombCat/Effects/Bomb2.prefab";
    private const int RunTime = 1000;
    private const int ThrowTime = 600;
    internal const int EggDelay = 1000;

    /// <summary>So long before a bomb's gift has ended, its smoke reaches the cat.</summary>
    internal const int SootTime = 500;

    private static readonly Color Soot = new(0.28f, 0.26f, 0.3f);
    private static readonly Color Ghost = new(0.62f, 0.64f, 0.7f);
    private static readonly Color ActiveSeat = new(1, 0.82f, 0.3f);

    public Animator _Anim;
    public Model fur;
    public Model seat;

    /// <summary>Where cards and bombs are held.</summary>
    public SceneObject HandTrans;

    /// <summary>What may lie on its head, one egg after the other.</summary>
    public SceneObject[] eggs;
    public SceneObject face;
    public SceneObject scaredFace;

    private Color furColor;
    private Color seatColor;
    private SceneObject? _BombObj;

    [NotASetting]
    public long UId { get; private set; }

    private bool IsOut => Fate == Result.Rlose;

    private Result? Fate => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.GetPlayerInfo(UId)?.Result;

    public void SetData(long uid) => UId = uid;

    /// <summary>Goes back to what it did before, also when it is out, has won or holds a bomb.</summary>
    public void PlayIdelAnim() =>
        _Anim.Play(IsOut ? "Die" : Fate == Result.Rwin ? "Cheer" : _BombObj.IsAlive() ? "Fear" : "SittingIdle");

    public void PlayShakeAnim() => _Anim.Play("Shake");

    public void PlayThrowAnim() => _Anim.Play("Throw");

    /// <summary>Runs away for a moment.</summary>
    public void PlayRunAnim()
    {
        _Anim.Play("Run");
        this.After(RunTime, PlayIdelAnim);
    }

    public void SetDefaultMaterial() => fur.Color = IsOut ? Ghost : furColor;

    /// <summary>Turns black from a bomb's smoke, and is clean again later.</summary>
    public void Blacken(int delay)
    {
        this.After(delay - SootTime, () => fur.Color = Soot);
        this.After(delay + 1500, SetDefaultMaterial);
    }

    public void SetEggEffect(bool isAdd)
    {
        if (isAdd) this.After(EggDelay, () => eggs.FirstOrDefault(egg => !egg.IsActive)?.IsActive = true);
        else
            foreach (var egg in eggs) egg.IsActive = false;
    }

    public void SetSitMaterial(bool isDefault) => seat.Color = isDefault ? seatColor : ActiveSeat;

    /// <summary>Out of the round.</summary>
    public void SetDieSitMaterial()
    {
        seat.Color = fur.Color = Ghost;
        if (_Anim.StateName() != "Die") _Anim.Play("Die");
    }

    /// <summary>Holds a bomb, or doesn't any more: it was put away, or went off.</summary>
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

    /// <summary>Throws the bomb that it holds back on the pile.</summary>
    public void DefuseBombAnimation(Vector3 pile)
    {
        if (!_BombObj.IsAlive()) return;
        _BombObj.Get<SubGameBombCatBombEffect>()?.SetMiddleTrans(pile);
        _BombObj = null;
        PlayThrowAnim();
        this.After(ThrowTime, PlayIdelAnim);
    }

    private void SetGetBombCatFaceMaterial(bool isGet) => (face.IsActive, scaredFace.IsActive) = (!isGet, isGet);

    protected override void OnCreate() => (furColor, seatColor) = (fur.Color, seat.Color);
}
